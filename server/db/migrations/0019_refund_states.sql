ALTER TABLE "after_sale" ADD COLUMN "silence" text DEFAULT 'holds' NOT NULL;--> statement-breakpoint
CREATE INDEX "after_sale_order" ON "after_sale" USING btree ("order_id");--> statement-breakpoint
ALTER TABLE "order_item" DROP COLUMN "case_state";--> statement-breakpoint
ALTER TABLE "order_item" DROP COLUMN "after_sale_id";--> statement-breakpoint
ALTER TABLE "order_item" DROP COLUMN "case_kind";