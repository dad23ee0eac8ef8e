ALTER TABLE "shop_order" ADD COLUMN "expert_percent" text;--> statement-breakpoint
ALTER TABLE "courier_trace" ADD COLUMN "rounds" integer DEFAULT 0 NOT NULL;--> statement-breakpoint
ALTER TABLE "expert_wish" ADD COLUMN "invitation_reward" bigint;--> statement-breakpoint
ALTER TABLE "expert_wish" ADD COLUMN "coupons" integer;--> statement-breakpoint
ALTER TABLE "lent_token" ADD COLUMN "is_refused" boolean DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE "order_item" ADD COLUMN "expert_id" text;--> statement-breakpoint
ALTER TABLE "partnership" ADD COLUMN "single" bigint;--> statement-breakpoint
ALTER TABLE "payment" ADD COLUMN "answered_time" timestamp (3) with time zone;--> statement-breakpoint
ALTER TABLE "payment" ADD COLUMN "at" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "revenue_record" ADD COLUMN "came_with" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "sales_bill" ADD COLUMN "typed_freight" text;--> statement-breakpoint
ALTER TABLE "sales_bill" ADD COLUMN "terms" jsonb;--> statement-breakpoint
ALTER TABLE "sales_bill_line" ADD COLUMN "typed" boolean;--> statement-breakpoint
ALTER TABLE "sales_bill_line" ADD COLUMN "weight" text;--> statement-breakpoint
ALTER TABLE "sales_bill_line" ADD COLUMN "pieces" integer;--> statement-breakpoint
ALTER TABLE "sms_code" ADD COLUMN "is_doubtful" boolean DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE "wechat_notice" ADD COLUMN "lost_time" timestamp (3) with time zone;--> statement-breakpoint
CREATE INDEX "order_item_expert" ON "order_item" USING btree ("expert_id") WHERE "order_item"."expert_id" <> '';--> statement-breakpoint
update partnership set single = partner_terms.single
from partner_terms where partner_terms.shop_id = partnership.supplier_id;
