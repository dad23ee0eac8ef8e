CREATE TABLE "warehouse_taken" (
	"order_id" text NOT NULL,
	"sku_id" text NOT NULL,
	"warehouse_id" text NOT NULL,
	"pieces" integer NOT NULL,
	CONSTRAINT "warehouse_taken_order_id_sku_id_warehouse_id_pk" PRIMARY KEY("order_id","sku_id","warehouse_id")
);
--> statement-breakpoint
ALTER TABLE "bill_customer" ADD COLUMN "version" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "revenue_record" ADD COLUMN "version" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "sales_bill" ADD COLUMN "version" text DEFAULT '' NOT NULL;--> statement-breakpoint
CREATE INDEX "warehouse_taken_sku" ON "warehouse_taken" USING btree ("sku_id");--> statement-breakpoint
CREATE INDEX "warehouse_stock_sku" ON "warehouse_stock" USING btree ("sku_id");