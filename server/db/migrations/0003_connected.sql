CREATE TABLE "wechat_identity" (
	"app_id" text NOT NULL,
	"open_id" text NOT NULL,
	"user_id" text NOT NULL,
	CONSTRAINT "wechat_identity_app_id_open_id_pk" PRIMARY KEY("app_id","open_id")
);
--> statement-breakpoint
CREATE TABLE "warehouse_taken" (
	"order_id" text NOT NULL,
	"sku_id" text NOT NULL,
	"warehouse_id" text NOT NULL,
	"pieces" integer NOT NULL,
	CONSTRAINT "warehouse_taken_order_id_sku_id_warehouse_id_pk" PRIMARY KEY("order_id","sku_id","warehouse_id")
);
--> statement-breakpoint
CREATE TABLE "book_difference" (
	"provider" text NOT NULL,
	"payment_id" text NOT NULL,
	"refund_id" text NOT NULL,
	"day" text NOT NULL,
	"ours" bigint NOT NULL,
	"theirs" bigint NOT NULL,
	"cleared_time" timestamp (3) with time zone,
	CONSTRAINT "book_difference_provider_payment_id_refund_id_pk" PRIMARY KEY("provider","payment_id","refund_id")
);
--> statement-breakpoint
CREATE TABLE "compared_day" (
	"provider" text NOT NULL,
	"day" text NOT NULL,
	"time" timestamp (3) with time zone NOT NULL,
	CONSTRAINT "compared_day_provider_day_pk" PRIMARY KEY("provider","day")
);
--> statement-breakpoint
CREATE TABLE "payment_refund" (
	"id" text PRIMARY KEY NOT NULL,
	"payment_id" text NOT NULL,
	"cents" bigint NOT NULL,
	"state" text DEFAULT 'waiting' NOT NULL,
	"trouble" text DEFAULT '' NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	"tried_time" timestamp (3) with time zone,
	"done_time" timestamp (3) with time zone,
	"billed_day" text DEFAULT '' NOT NULL
);
--> statement-breakpoint
CREATE TABLE "wechat_notice" (
	"id" text PRIMARY KEY NOT NULL,
	"user_id" text NOT NULL,
	"open_id" text NOT NULL,
	"title" text NOT NULL,
	"text" text NOT NULL,
	"order_id" text NOT NULL,
	"open" text NOT NULL,
	"time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "lent_token" (
	"name" text PRIMARY KEY NOT NULL,
	"value" text DEFAULT '' NOT NULL,
	"end_time" timestamp (3) with time zone NOT NULL,
	"asked_until" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "service_health" (
	"name" text PRIMARY KEY NOT NULL,
	"answered_time" timestamp (3) with time zone,
	"silent_since" timestamp (3) with time zone,
	"refusal" text DEFAULT '' NOT NULL,
	"refused_time" timestamp (3) with time zone
);
--> statement-breakpoint
DROP INDEX "payment_ref";--> statement-breakpoint
DROP INDEX "revenue_record_shop";--> statement-breakpoint
ALTER TABLE "sms_code" ADD COLUMN "is_texted" boolean DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE "wechat_grant" ADD COLUMN "app_id" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "wechat_grant" ADD COLUMN "nick_name" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "wechat_grant" ADD COLUMN "avatar_url" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "merchant" ADD COLUMN "refusal" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "post" ADD COLUMN "may_know_bare" boolean DEFAULT true NOT NULL;--> statement-breakpoint
ALTER TABLE "staff_member" ADD COLUMN "own_password" boolean DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE "courier_trace" ADD COLUMN "stage" text DEFAULT 'played' NOT NULL;--> statement-breakpoint
ALTER TABLE "courier_trace" ADD COLUMN "phone" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "courier_trace" ADD COLUMN "tries" integer DEFAULT 0 NOT NULL;--> statement-breakpoint
ALTER TABLE "shop_order" ADD COLUMN "share_key" text DEFAULT gen_random_uuid()::text NOT NULL;--> statement-breakpoint
ALTER TABLE "bill_customer" ADD COLUMN "version" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "revenue_record" ADD COLUMN "version" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "sales_bill" ADD COLUMN "address" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "sales_bill" ADD COLUMN "version" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "payment" ADD COLUMN "wish_id" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "payment" ADD COLUMN "until" timestamp (3) with time zone;--> statement-breakpoint
ALTER TABLE "payment" ADD COLUMN "opened_at" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "payment" ADD COLUMN "transaction_id" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "payment" ADD COLUMN "asked_time" timestamp (3) with time zone;--> statement-breakpoint
ALTER TABLE "payment" ADD COLUMN "closed_time" timestamp (3) with time zone;--> statement-breakpoint
ALTER TABLE "payment" ADD COLUMN "unplaced" boolean DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE "payment" ADD COLUMN "billed_day" text DEFAULT '' NOT NULL;--> statement-breakpoint
CREATE INDEX "wechat_identity_user" ON "wechat_identity" USING btree ("user_id");--> statement-breakpoint
CREATE INDEX "warehouse_taken_sku" ON "warehouse_taken" USING btree ("sku_id");--> statement-breakpoint
CREATE INDEX "payment_refund_of" ON "payment_refund" USING btree ("payment_id");--> statement-breakpoint
CREATE INDEX "payment_refund_open" ON "payment_refund" USING btree ("create_time") WHERE "payment_refund"."state" in ('waiting', 'sent', 'failed');--> statement-breakpoint
CREATE INDEX "payment_refund_unbilled" ON "payment_refund" USING btree ("done_time") WHERE "payment_refund"."state" = 'done' and "payment_refund"."billed_day" = '';--> statement-breakpoint
CREATE INDEX "allocation_running_publisher" ON "allocation" USING btree ("publisher_id") WHERE state in ('taken', 'shipped');--> statement-breakpoint
CREATE INDEX "allocation_running_taker" ON "allocation" USING btree ("taker_id") WHERE state in ('taken', 'shipped');--> statement-breakpoint
CREATE INDEX "courier_trace_next" ON "courier_trace" USING btree ("next_time") WHERE "courier_trace"."next_time" is not null;--> statement-breakpoint
CREATE INDEX "shop_order_phone" ON "shop_order" USING btree ("receiving_phone","create_time") WHERE "shop_order"."receiving_phone" <> '';--> statement-breakpoint
CREATE INDEX "warehouse_stock_sku" ON "warehouse_stock" USING btree ("sku_id");--> statement-breakpoint
CREATE INDEX "entry_agency_fee" ON "entry" USING btree ("at") WHERE kind = 'agencyFee' and category = 103;--> statement-breakpoint
CREATE INDEX "payment_wish" ON "payment" USING btree ("wish_id");--> statement-breakpoint
CREATE INDEX "payment_tries" ON "payment" USING btree ("user_id","purpose") WHERE "payment"."state" <> 'paid' and "payment"."closed_time" is null;--> statement-breakpoint
CREATE INDEX "payment_open" ON "payment" USING btree ("create_time") WHERE "payment"."opened_at" <> '' and "payment"."state" <> 'paid' and "payment"."closed_time" is null;--> statement-breakpoint
CREATE INDEX "payment_unplaced" ON "payment" USING btree ("paid_time") WHERE "payment"."unplaced";--> statement-breakpoint
CREATE INDEX "payment_unbilled" ON "payment" USING btree ("paid_time") WHERE "payment"."transaction_id" <> '' and "payment"."billed_day" = '';--> statement-breakpoint
CREATE INDEX "revenue_record_shop" ON "revenue_record" USING btree ("shop_id","statement_time","id","amount") WHERE "revenue_record"."saved";