ALTER TABLE "order_item" ADD COLUMN "expert_id" text;--> statement-breakpoint
ALTER TABLE "partnership" ADD COLUMN "single" bigint;--> statement-breakpoint
CREATE INDEX "order_item_expert" ON "order_item" USING btree ("expert_id") WHERE "order_item"."expert_id" <> '';--> statement-breakpoint
update partnership set single = partner_terms.single
from partner_terms where partner_terms.shop_id = partnership.supplier_id;
