DROP INDEX "revenue_record_shop";--> statement-breakpoint
ALTER TABLE "sales_bill" ADD COLUMN "address" text DEFAULT '' NOT NULL;--> statement-breakpoint
CREATE INDEX "revenue_record_shop" ON "revenue_record" USING btree ("shop_id","statement_time","id","amount") WHERE "revenue_record"."saved";