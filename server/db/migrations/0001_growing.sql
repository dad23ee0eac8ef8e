CREATE TABLE "stock_moved" (
	"product_id" text NOT NULL
);
--> statement-breakpoint
CREATE TABLE "stock_sum" (
	"product_id" text PRIMARY KEY NOT NULL,
	"owner_id" text NOT NULL,
	"stock" integer NOT NULL
);
--> statement-breakpoint
DROP INDEX "post_shelved";--> statement-breakpoint
DROP INDEX "allocation_team";--> statement-breakpoint
DROP INDEX "allocation_publisher";--> statement-breakpoint
DROP INDEX "team_post_list";--> statement-breakpoint
ALTER TABLE "shop" ADD COLUMN "is_live" boolean DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE "product" ADD COLUMN "season" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "post" ADD COLUMN "brand" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "post" ADD COLUMN "unit" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "post" ADD COLUMN "years" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "post" ADD COLUMN "season" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "team_post" ADD COLUMN "shown" boolean;--> statement-breakpoint
ALTER TABLE "team_post" ADD COLUMN "pieces" integer DEFAULT 0 NOT NULL;--> statement-breakpoint
ALTER TABLE "library_watermark" ADD COLUMN "rotate" text DEFAULT '0' NOT NULL;--> statement-breakpoint
CREATE INDEX "stock_sum_order" ON "stock_sum" USING btree ("owner_id","stock","product_id" DESC NULLS FIRST);--> statement-breakpoint
CREATE INDEX "group_application_list" ON "group_application" USING btree ("seller_id","state","create_time","user_id");--> statement-breakpoint
CREATE INDEX "listing_ranking" ON "listing" USING btree ("owner_id","ranking","state" DESC NULLS FIRST,"time" DESC NULLS FIRST,"product_id");--> statement-breakpoint
CREATE INDEX "listing_hidden" ON "listing" USING btree ("owner_id") WHERE "listing"."jurisdiction" <> '0';--> statement-breakpoint
CREATE INDEX "listing_shown" ON "listing" USING btree ("shown_id","owner_id");--> statement-breakpoint
CREATE INDEX "product_season" ON "product" USING btree ("id") WHERE "product"."season" <> '';--> statement-breakpoint
CREATE INDEX "post_came" ON "post" USING btree ("owner_id",coalesce(shelf_time, create_time)) WHERE deleted_time is null and state in ('1', '2');--> statement-breakpoint
CREATE INDEX "post_went" ON "post" USING btree ("owner_id",coalesce(shelf_time, create_time)) WHERE deleted_time is null and state = '0';--> statement-breakpoint
CREATE INDEX "post_code" ON "post" USING btree ("owner_id","code" text_pattern_ops);--> statement-breakpoint
CREATE INDEX "post_copy" ON "post" USING btree ("owner_id","place") WHERE source_product_id <> '' and deleted_time is null;--> statement-breakpoint
CREATE INDEX "allocation_running" ON "allocation" USING btree ("team_id") WHERE state in ('open', 'taken', 'shipped');--> statement-breakpoint
CREATE INDEX "allocation_words" ON "allocation" USING gin ((string_to_array(translate(("code" || ' ' || "color" || ' ' || "size" || ' ' || "remark"), 'ABCDEFGHIJKLMNOPQRSTUVWXYZ', 'abcdefghijklmnopqrstuvwxyz'), null) || string_to_array(regexp_replace(translate(("code" || ' ' || "color" || ' ' || "size" || ' ' || "remark"), 'ABCDEFGHIJKLMNOPQRSTUVWXYZ', 'abcdefghijklmnopqrstuvwxyz'), '(.)(.)', '\1\2 ', 'g'), ' ') || string_to_array(regexp_replace(substr(translate(("code" || ' ' || "color" || ' ' || "size" || ' ' || "remark"), 'ABCDEFGHIJKLMNOPQRSTUVWXYZ', 'abcdefghijklmnopqrstuvwxyz'), 2), '(.)(.)', '\1\2 ', 'g'), ' '))) WITH (fastupdate=false);--> statement-breakpoint
CREATE INDEX "team_post_unplaced" ON "team_post" USING btree ("post_id") WHERE "team_post"."shown" is null;--> statement-breakpoint
CREATE INDEX "shop_order_receiving" ON "shop_order" USING btree ("receiving_id","seller_id","create_time") WHERE side = 'album' and receiving_id <> '';--> statement-breakpoint
CREATE INDEX "shop_order_expert" ON "shop_order" USING btree ("expert_id","create_time") WHERE "shop_order"."expert_id" <> '';--> statement-breakpoint
CREATE INDEX "allocation_team" ON "allocation" USING btree ("team_id",(id::bigint));--> statement-breakpoint
CREATE INDEX "allocation_publisher" ON "allocation" USING btree ("publisher_id","team_id",(id::bigint));--> statement-breakpoint
CREATE INDEX "team_post_list" ON "team_post" USING btree ("team_id","pinned",(id::bigint));