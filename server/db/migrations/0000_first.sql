CREATE TABLE "account" (
	"id" text PRIMARY KEY NOT NULL,
	"phone" text NOT NULL,
	"password_hash" text DEFAULT '' NOT NULL,
	"pay_password_hash" text DEFAULT '' NOT NULL,
	"name" text NOT NULL,
	"head" text DEFAULT '' NOT NULL,
	"autograph" text DEFAULT '' NOT NULL,
	"telephone" text DEFAULT '' NOT NULL,
	"wechat" text DEFAULT '' NOT NULL,
	"wechat_image" text DEFAULT '' NOT NULL,
	"birthday" text DEFAULT '' NOT NULL,
	"sex" text DEFAULT '' NOT NULL,
	"shop_type" text DEFAULT '0' NOT NULL,
	"account_type" text DEFAULT '2' NOT NULL,
	"sys_level" text DEFAULT '99' NOT NULL,
	"company_id" text DEFAULT '' NOT NULL,
	"jump_shop_id" text DEFAULT '' NOT NULL,
	"staff_name" text DEFAULT '' NOT NULL,
	"is_expert" boolean DEFAULT false NOT NULL,
	"open_id" text DEFAULT '' NOT NULL,
	"union_id" text DEFAULT '' NOT NULL,
	"wechat_name" text DEFAULT '' NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	"active_time" timestamp (3) with time zone,
	"removal_time" timestamp (3) with time zone
);
--> statement-breakpoint
CREATE TABLE "address" (
	"id" text PRIMARY KEY NOT NULL,
	"user_id" text NOT NULL,
	"type" text NOT NULL,
	"name" text NOT NULL,
	"phone" text NOT NULL,
	"province" text DEFAULT '' NOT NULL,
	"city" text DEFAULT '' NOT NULL,
	"region" text DEFAULT '' NOT NULL,
	"address" text DEFAULT '' NOT NULL,
	"all_address" text DEFAULT '' NOT NULL,
	"is_default" boolean DEFAULT false NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "failed_try" (
	"aim" text PRIMARY KEY NOT NULL,
	"count" integer NOT NULL,
	"since" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "session" (
	"token_hash" text PRIMARY KEY NOT NULL,
	"user_id" text NOT NULL,
	"device" text DEFAULT '' NOT NULL,
	"address" text DEFAULT '' NOT NULL,
	"state" text DEFAULT 'active' NOT NULL,
	"region_user_id" text DEFAULT '' NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	"seen_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "sms_code" (
	"id" text PRIMARY KEY NOT NULL,
	"phone" text NOT NULL,
	"type" text NOT NULL,
	"code" text NOT NULL,
	"sent_time" timestamp (3) with time zone NOT NULL,
	"tries" integer DEFAULT 0 NOT NULL,
	"accepted_time" timestamp (3) with time zone,
	"accepted_by" text DEFAULT '' NOT NULL,
	"used_time" timestamp (3) with time zone
);
--> statement-breakpoint
CREATE TABLE "wechat_grant" (
	"code" text PRIMARY KEY NOT NULL,
	"open_id" text NOT NULL,
	"union_id" text NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "category" (
	"id" text PRIMARY KEY NOT NULL,
	"user_id" text NOT NULL,
	"parent_id" text DEFAULT '' NOT NULL,
	"name" text NOT NULL,
	"image" text DEFAULT '' NOT NULL,
	"sorting" integer NOT NULL
);
--> statement-breakpoint
CREATE TABLE "certificate" (
	"user_id" text PRIMARY KEY NOT NULL,
	"real_name" text NOT NULL,
	"business_license" text DEFAULT '' NOT NULL,
	"card_front" text DEFAULT '' NOT NULL,
	"card_back" text DEFAULT '' NOT NULL,
	"bank_card" text DEFAULT '' NOT NULL,
	"bank_phone" text DEFAULT '' NOT NULL,
	"usual_phone" text DEFAULT '' NOT NULL,
	"time" timestamp (3) with time zone
);
--> statement-breakpoint
CREATE TABLE "follow" (
	"follower_id" text NOT NULL,
	"followed_id" text NOT NULL,
	"place" text NOT NULL,
	"has_bought" boolean DEFAULT false NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	CONSTRAINT "follow_follower_id_followed_id_pk" PRIMARY KEY("follower_id","followed_id")
);
--> statement-breakpoint
CREATE TABLE "group_application" (
	"seller_id" text NOT NULL,
	"user_id" text NOT NULL,
	"remark" text NOT NULL,
	"state" text DEFAULT 'asked' NOT NULL,
	"shop_remark" text DEFAULT '' NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	CONSTRAINT "group_application_seller_id_user_id_pk" PRIMARY KEY("seller_id","user_id")
);
--> statement-breakpoint
CREATE TABLE "shop" (
	"user_id" text PRIMARY KEY NOT NULL,
	"banners" jsonb DEFAULT '[]'::jsonb NOT NULL,
	"qr_code" text DEFAULT '' NOT NULL,
	"qr_code_two" text DEFAULT '' NOT NULL,
	"specs_one" text DEFAULT '颜色' NOT NULL,
	"specs_two" text DEFAULT '尺码' NOT NULL,
	"open_distribution" boolean DEFAULT false NOT NULL,
	"open_distribution_entrance" boolean DEFAULT true NOT NULL,
	"open_discount" boolean DEFAULT true NOT NULL,
	"open_coupon" boolean DEFAULT true NOT NULL,
	"open_new_people" boolean DEFAULT true NOT NULL,
	"open_blind_box" boolean DEFAULT false NOT NULL,
	"open_recharge" boolean DEFAULT false NOT NULL,
	"show_visitor_phone" boolean DEFAULT false NOT NULL,
	"offline" boolean DEFAULT false NOT NULL,
	"expert_percent" text DEFAULT '0' NOT NULL,
	"certificates_state" text DEFAULT 'none' NOT NULL,
	"beyond_stock" boolean DEFAULT false NOT NULL,
	"last_audience_id" text DEFAULT '' NOT NULL,
	"phone_asked" boolean DEFAULT false NOT NULL,
	"more" jsonb DEFAULT '{}'::jsonb NOT NULL
);
--> statement-breakpoint
CREATE TABLE "shop_day" (
	"id" bigint PRIMARY KEY GENERATED ALWAYS AS IDENTITY (sequence name "shop_day_id_seq" INCREMENT BY 1 MINVALUE 1 MAXVALUE 9223372036854775807 START WITH 1 CACHE 1),
	"shop_id" text NOT NULL,
	"day" text NOT NULL,
	"income" bigint DEFAULT 0 NOT NULL,
	"album_income" bigint DEFAULT 0 NOT NULL,
	"distribution_income" bigint DEFAULT 0 NOT NULL,
	"turnover" bigint DEFAULT 0 NOT NULL,
	"sold_pieces" integer DEFAULT 0 NOT NULL,
	"distributed_pieces" integer DEFAULT 0 NOT NULL,
	"staff_earnings" bigint DEFAULT 0 NOT NULL,
	"products" integer DEFAULT 0 NOT NULL,
	"pictures" integer DEFAULT 0 NOT NULL,
	"films" integer DEFAULT 0 NOT NULL,
	"off_shelf" integer DEFAULT 0 NOT NULL,
	"offers" integer DEFAULT 0 NOT NULL,
	"offers_off" integer DEFAULT 0 NOT NULL,
	"sold_products" integer DEFAULT 0 NOT NULL,
	"fans" integer DEFAULT 0 NOT NULL,
	"buying_fans" integer DEFAULT 0 NOT NULL,
	"mall_visits" integer DEFAULT 0 NOT NULL,
	"mall_visitors" integer DEFAULT 0 NOT NULL,
	"album_visits" integer DEFAULT 0 NOT NULL,
	"album_visitors" integer DEFAULT 0 NOT NULL,
	"ended_sales" integer DEFAULT 0 NOT NULL,
	"ended_distributions" integer DEFAULT 0 NOT NULL,
	"ended_purchases" integer DEFAULT 0 NOT NULL,
	"album_orders" integer DEFAULT 0 NOT NULL,
	"album_pieces" integer DEFAULT 0 NOT NULL,
	"customers" integer DEFAULT 0 NOT NULL
);
--> statement-breakpoint
CREATE TABLE "visit" (
	"shop_id" text NOT NULL,
	"side" text NOT NULL,
	"visitor_id" text NOT NULL,
	"day" text NOT NULL,
	"time" timestamp (3) with time zone NOT NULL,
	CONSTRAINT "visit_shop_id_side_visitor_id_day_pk" PRIMARY KEY("shop_id","side","visitor_id","day")
);
--> statement-breakpoint
CREATE TABLE "wechat_declined" (
	"shop_id" text NOT NULL,
	"user_id" text NOT NULL,
	CONSTRAINT "wechat_declined_shop_id_user_id_pk" PRIMARY KEY("shop_id","user_id")
);
--> statement-breakpoint
CREATE TABLE "agency" (
	"id" text PRIMARY KEY NOT NULL,
	"agent_id" text NOT NULL,
	"seller_id" text NOT NULL,
	"name" text NOT NULL,
	"phone" text NOT NULL,
	"wechat" text NOT NULL,
	"province" text NOT NULL,
	"city" text NOT NULL,
	"region" text NOT NULL,
	"address" text NOT NULL,
	"message" text NOT NULL,
	"state" text DEFAULT 'asked' NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "merchant" (
	"user_id" text PRIMARY KEY NOT NULL,
	"type" text NOT NULL,
	"business_license" text NOT NULL,
	"card_front" text NOT NULL,
	"card_back" text NOT NULL,
	"account_type" text NOT NULL,
	"bank_car_user_name" text NOT NULL,
	"bank_car_number" text NOT NULL,
	"account_name" text NOT NULL,
	"corporate_account" text NOT NULL,
	"open_bank" text NOT NULL,
	"account_opening_certificate" text NOT NULL,
	"phone" text NOT NULL,
	"state" text NOT NULL,
	"time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "physical_store" (
	"id" text PRIMARY KEY NOT NULL,
	"user_id" text NOT NULL,
	"shop_name" text NOT NULL,
	"contacts" text NOT NULL,
	"phone" text NOT NULL,
	"wechat" text NOT NULL,
	"province" text NOT NULL,
	"city" text NOT NULL,
	"region" text NOT NULL,
	"address" text NOT NULL,
	"images" jsonb NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "favourite" (
	"user_id" text NOT NULL,
	"target_id" text NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	CONSTRAINT "favourite_user_id_target_id_pk" PRIMARY KEY("user_id","target_id")
);
--> statement-breakpoint
CREATE TABLE "listing" (
	"product_id" text PRIMARY KEY NOT NULL,
	"owner_id" text NOT NULL,
	"state" text NOT NULL,
	"time" timestamp (3) with time zone NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	"ranking" integer,
	"sold" boolean NOT NULL,
	"shown_id" text NOT NULL,
	"supplier_id" text NOT NULL,
	"price_type" text NOT NULL,
	"jurisdiction" text NOT NULL,
	"people" jsonb NOT NULL,
	"text" text NOT NULL,
	"sizes" text[] NOT NULL,
	"pictures" integer NOT NULL,
	"films" integer NOT NULL,
	"words" text[] NOT NULL
);
--> statement-breakpoint
CREATE TABLE "product" (
	"id" text PRIMARY KEY NOT NULL,
	"owner_id" text NOT NULL,
	"source_user_id" text NOT NULL,
	"source_product_id" text DEFAULT '' NOT NULL,
	"space_id" text DEFAULT '' NOT NULL,
	"name" text DEFAULT '' NOT NULL,
	"code" text DEFAULT '' NOT NULL,
	"weight" text DEFAULT '' NOT NULL,
	"unit" text DEFAULT '' NOT NULL,
	"remarks" text DEFAULT '' NOT NULL,
	"content" text DEFAULT '' NOT NULL,
	"images" jsonb DEFAULT '[]'::jsonb NOT NULL,
	"more_images" jsonb DEFAULT '[]'::jsonb NOT NULL,
	"video" text DEFAULT '' NOT NULL,
	"task_id" text DEFAULT '' NOT NULL,
	"specs" text DEFAULT '' NOT NULL,
	"statement" text DEFAULT '' NOT NULL,
	"price_type" text DEFAULT '1' NOT NULL,
	"copied_product_id" text DEFAULT '' NOT NULL,
	"state" text DEFAULT '1' NOT NULL,
	"hide" boolean DEFAULT false NOT NULL,
	"tag_price" bigint,
	"market_price" bigint,
	"price" bigint,
	"partner_price" bigint,
	"typed_prices" jsonb DEFAULT '{}'::jsonb NOT NULL,
	"cost_price" bigint,
	"jurisdiction" text DEFAULT '0' NOT NULL,
	"people" jsonb DEFAULT '[]'::jsonb NOT NULL,
	"ranking" integer,
	"sold" boolean DEFAULT false NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	"pinned_time" timestamp (3) with time zone,
	"deleted_time" timestamp (3) with time zone,
	"draft_id" text,
	"saved_draft_id" text
);
--> statement-breakpoint
CREATE TABLE "product_category" (
	"product_id" text NOT NULL,
	"category_id" text NOT NULL,
	"state" text DEFAULT '0' NOT NULL,
	"time" timestamp (3) with time zone,
	CONSTRAINT "product_category_product_id_category_id_pk" PRIMARY KEY("product_id","category_id")
);
--> statement-breakpoint
CREATE TABLE "shop_size" (
	"shop_id" text NOT NULL,
	"size" text NOT NULL,
	"products" integer NOT NULL,
	CONSTRAINT "shop_size_shop_id_size_pk" PRIMARY KEY("shop_id","size")
);
--> statement-breakpoint
CREATE TABLE "sku" (
	"id" text PRIMARY KEY NOT NULL,
	"product_id" text NOT NULL,
	"color" text NOT NULL,
	"size" text NOT NULL,
	"size_type" text DEFAULT '1' NOT NULL,
	"size_total" integer DEFAULT 1 NOT NULL,
	"color_place" integer DEFAULT 0 NOT NULL,
	"size_place" integer DEFAULT 0 NOT NULL,
	"stock" integer DEFAULT 0 NOT NULL,
	"typed_stock" integer,
	"tag_price" bigint,
	"market_price" bigint,
	"price" bigint,
	"partner_price" bigint,
	"prices" bigint[],
	"twin_id" text
);
--> statement-breakpoint
CREATE TABLE "stock_move" (
	"id" text PRIMARY KEY NOT NULL,
	"sku_id" text NOT NULL,
	"product_id" text NOT NULL,
	"delta" integer NOT NULL,
	"reason" text NOT NULL,
	"order_id" text DEFAULT '' NOT NULL,
	"time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "album_cart_line" (
	"user_id" text NOT NULL,
	"sku_id" text NOT NULL,
	"post_id" text NOT NULL,
	"num" integer NOT NULL,
	"list_key" text DEFAULT '' NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	CONSTRAINT "album_cart_line_user_id_sku_id_pk" PRIMARY KEY("user_id","sku_id")
);
--> statement-breakpoint
CREATE TABLE "audience" (
	"id" text PRIMARY KEY NOT NULL,
	"owner_id" text NOT NULL,
	"kind" text NOT NULL,
	"members" text[] NOT NULL,
	"hash" text NOT NULL,
	"posts" integer DEFAULT 0 NOT NULL
);
--> statement-breakpoint
CREATE TABLE "audience_day" (
	"audience_id" text NOT NULL,
	"day" text NOT NULL,
	"posts" integer NOT NULL,
	CONSTRAINT "audience_day_audience_id_day_pk" PRIMARY KEY("audience_id","day")
);
--> statement-breakpoint
CREATE TABLE "post" (
	"id" text PRIMARY KEY NOT NULL,
	"owner_id" text NOT NULL,
	"source_user_id" text DEFAULT '' NOT NULL,
	"source_product_id" text DEFAULT '' NOT NULL,
	"name" text DEFAULT '' NOT NULL,
	"code" text DEFAULT '' NOT NULL,
	"weight" text DEFAULT '' NOT NULL,
	"remarks" text DEFAULT '' NOT NULL,
	"content" text NOT NULL,
	"is_video" boolean NOT NULL,
	"images" jsonb NOT NULL,
	"originals" jsonb NOT NULL,
	"video" text DEFAULT '' NOT NULL,
	"task_id" text DEFAULT '' NOT NULL,
	"categories" text[] NOT NULL,
	"audience_id" text NOT NULL,
	"state" text DEFAULT '1' NOT NULL,
	"prices" bigint[] NOT NULL,
	"typed_prices" bigint[] NOT NULL,
	"custom_name" text DEFAULT '' NOT NULL,
	"cost_price" bigint,
	"place" bigint GENERATED ALWAYS AS (id::bigint + case when state = '2' then 4611686018427387904 else 0 end) STORED NOT NULL,
	"counted_in" text DEFAULT '' NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	"shelf_time" timestamp (3) with time zone,
	"deleted_time" timestamp (3) with time zone,
	"received" boolean DEFAULT false NOT NULL,
	"draft_id" text,
	"saved_draft_id" text
);
--> statement-breakpoint
CREATE TABLE "post_comment" (
	"id" text PRIMARY KEY NOT NULL,
	"post_id" text NOT NULL,
	"user_id" text NOT NULL,
	"target_user_id" text DEFAULT '' NOT NULL,
	"content" text NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "post_like" (
	"post_id" text NOT NULL,
	"user_id" text NOT NULL,
	CONSTRAINT "post_like_post_id_user_id_pk" PRIMARY KEY("post_id","user_id")
);
--> statement-breakpoint
CREATE TABLE "post_tag" (
	"audience_id" text NOT NULL,
	"kind" text NOT NULL,
	"tag" text NOT NULL,
	"place" bigint NOT NULL,
	"post_id" text NOT NULL,
	CONSTRAINT "post_tag_audience_id_kind_tag_place_post_id_pk" PRIMARY KEY("audience_id","kind","tag","place","post_id")
);
--> statement-breakpoint
CREATE TABLE "shared_list" (
	"id" text PRIMARY KEY NOT NULL,
	"user_id" text NOT NULL,
	"targets" jsonb NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "customer" (
	"shop_id" text NOT NULL,
	"side" text NOT NULL,
	"buyer_id" text NOT NULL,
	"order_id" text NOT NULL,
	"time" timestamp (3) with time zone NOT NULL,
	"paid_orders" integer DEFAULT 0 NOT NULL,
	"paid" bigint DEFAULT 0 NOT NULL,
	CONSTRAINT "customer_shop_id_side_buyer_id_pk" PRIMARY KEY("shop_id","side","buyer_id")
);
--> statement-breakpoint
CREATE TABLE "friend_group" (
	"id" text PRIMARY KEY NOT NULL,
	"owner_id" text NOT NULL,
	"kind" text NOT NULL,
	"name" text NOT NULL,
	"codes" integer[] NOT NULL
);
--> statement-breakpoint
CREATE TABLE "relation" (
	"owner_id" text NOT NULL,
	"user_id" text NOT NULL,
	"fan_group_id" text DEFAULT '' NOT NULL,
	"follow_group_id" text DEFAULT '' NOT NULL,
	"note" text DEFAULT '' NOT NULL,
	"shut_out" boolean DEFAULT false NOT NULL,
	"muted" boolean DEFAULT false NOT NULL,
	"black" boolean DEFAULT false NOT NULL,
	CONSTRAINT "relation_owner_id_user_id_pk" PRIMARY KEY("owner_id","user_id")
);
--> statement-breakpoint
CREATE TABLE "space" (
	"id" text PRIMARY KEY NOT NULL,
	"owner_id" text NOT NULL,
	"name" text NOT NULL,
	"cover" text DEFAULT '' NOT NULL,
	"introduction" text DEFAULT '' NOT NULL,
	"jurisdiction" text DEFAULT '1' NOT NULL,
	"question" text DEFAULT '' NOT NULL,
	"answer" text DEFAULT '' NOT NULL,
	"open_share" boolean DEFAULT false NOT NULL,
	"sorting" integer DEFAULT 0 NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "space_guest" (
	"space_id" text NOT NULL,
	"user_id" text NOT NULL,
	"passed" boolean DEFAULT false NOT NULL,
	"black" boolean DEFAULT false NOT NULL,
	"time" timestamp (3) with time zone,
	CONSTRAINT "space_guest_space_id_user_id_pk" PRIMARY KEY("space_id","user_id")
);
--> statement-breakpoint
CREATE TABLE "cart_line" (
	"id" text PRIMARY KEY NOT NULL,
	"user_id" text NOT NULL,
	"product_id" text NOT NULL,
	"sku_id" text NOT NULL,
	"seller_id" text NOT NULL,
	"staff_id" text DEFAULT '' NOT NULL,
	"expert_id" text DEFAULT '' NOT NULL,
	"num" integer NOT NULL,
	"shared" boolean DEFAULT false NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "desk_record" (
	"id" text PRIMARY KEY NOT NULL,
	"time" timestamp (3) with time zone NOT NULL,
	"address" text NOT NULL,
	"device" text NOT NULL,
	"deed" text NOT NULL
);
--> statement-breakpoint
CREATE TABLE "desk_session" (
	"token_hash" text PRIMARY KEY NOT NULL,
	"address" text NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	"end_time" timestamp (3) with time zone
);
--> statement-breakpoint
CREATE TABLE "company_level" (
	"company_id" text NOT NULL,
	"side" text NOT NULL,
	"level_code" text NOT NULL,
	"name" text NOT NULL,
	"discount" text NOT NULL,
	CONSTRAINT "company_level_company_id_level_code_pk" PRIMARY KEY("company_id","level_code")
);
--> statement-breakpoint
CREATE TABLE "lower_store" (
	"user_id" text PRIMARY KEY NOT NULL,
	"company_id" text NOT NULL,
	"staff_id" text DEFAULT '' NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "price_application" (
	"id" text PRIMARY KEY NOT NULL,
	"company_id" text NOT NULL,
	"user_id" text NOT NULL,
	"name" text NOT NULL,
	"phone" text NOT NULL,
	"address" text NOT NULL,
	"message" text NOT NULL,
	"state" text DEFAULT 'asked' NOT NULL,
	"level_code" text DEFAULT '' NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "staff_member" (
	"user_id" text PRIMARY KEY NOT NULL,
	"company_id" text NOT NULL,
	"name" text NOT NULL,
	"state" text DEFAULT 'open' NOT NULL,
	"pay" text DEFAULT 'percent' NOT NULL,
	"percent" text DEFAULT '' NOT NULL,
	"per_piece" bigint DEFAULT 0 NOT NULL,
	"department" text DEFAULT '' NOT NULL,
	"date_entry" text DEFAULT '' NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	"left_time" timestamp (3) with time zone
);
--> statement-breakpoint
CREATE TABLE "store_invitation" (
	"code" text PRIMARY KEY NOT NULL,
	"company_id" text NOT NULL,
	"user_id" text NOT NULL,
	"level_code" text NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "coupon_push" (
	"id" text PRIMARY KEY NOT NULL,
	"shop_id" text NOT NULL,
	"amount" bigint NOT NULL,
	"min_condition" bigint NOT NULL,
	"start_time" timestamp (3) with time zone NOT NULL,
	"end_time" timestamp (3) with time zone NOT NULL,
	"target" text NOT NULL,
	"phone" text DEFAULT '' NOT NULL,
	"num" integer NOT NULL,
	"taken" integer DEFAULT 0 NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "coupon_template" (
	"id" text PRIMARY KEY NOT NULL,
	"shop_id" text NOT NULL,
	"amount" bigint NOT NULL,
	"min_condition" bigint DEFAULT 0 NOT NULL,
	"start_time" timestamp (3) with time zone NOT NULL,
	"end_time" timestamp (3) with time zone NOT NULL,
	"left" integer,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "push_receipt" (
	"push_id" text NOT NULL,
	"user_id" text NOT NULL,
	"time" timestamp (3) with time zone NOT NULL,
	CONSTRAINT "push_receipt_push_id_user_id_pk" PRIMARY KEY("push_id","user_id")
);
--> statement-breakpoint
CREATE TABLE "user_coupon" (
	"id" text PRIMARY KEY NOT NULL,
	"user_id" text NOT NULL,
	"shop_id" text NOT NULL,
	"code" text NOT NULL,
	"type" text NOT NULL,
	"amount" bigint DEFAULT 0 NOT NULL,
	"min_condition" bigint DEFAULT 0 NOT NULL,
	"max_amount" bigint DEFAULT 0 NOT NULL,
	"start_time" timestamp (3) with time zone NOT NULL,
	"end_time" timestamp (3) with time zone NOT NULL,
	"state" text DEFAULT 'held' NOT NULL,
	"order_id" text DEFAULT '' NOT NULL,
	"taken_by" text DEFAULT '' NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "blind_box" (
	"id" text PRIMARY KEY NOT NULL,
	"shop_id" text NOT NULL,
	"type" text NOT NULL,
	"num" integer NOT NULL,
	"amount" bigint DEFAULT 0 NOT NULL,
	"min_condition" bigint DEFAULT 0 NOT NULL,
	"start_time" timestamp (3) with time zone,
	"end_time" timestamp (3) with time zone
);
--> statement-breakpoint
CREATE TABLE "blind_box_draw" (
	"shop_id" text NOT NULL,
	"user_id" text NOT NULL,
	"time" timestamp (3) with time zone NOT NULL,
	CONSTRAINT "blind_box_draw_shop_id_user_id_pk" PRIMARY KEY("shop_id","user_id")
);
--> statement-breakpoint
CREATE TABLE "collected_coupon" (
	"coupon_id" text NOT NULL,
	"user_id" text NOT NULL,
	"time" timestamp (3) with time zone NOT NULL,
	CONSTRAINT "collected_coupon_coupon_id_user_id_pk" PRIMARY KEY("coupon_id","user_id")
);
--> statement-breakpoint
CREATE TABLE "shop_coupon" (
	"id" text PRIMARY KEY NOT NULL,
	"shop_id" text NOT NULL,
	"slot" text NOT NULL,
	"min_condition" bigint DEFAULT 0 NOT NULL,
	"amount" bigint NOT NULL,
	"total" integer NOT NULL,
	"surplus" integer NOT NULL
);
--> statement-breakpoint
CREATE TABLE "packet_team" (
	"id" text PRIMARY KEY NOT NULL,
	"shop_id" text NOT NULL,
	"captain_id" text NOT NULL,
	"terms" jsonb NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	"complete_time" timestamp (3) with time zone
);
--> statement-breakpoint
CREATE TABLE "packet_team_member" (
	"team_id" text NOT NULL,
	"user_id" text NOT NULL,
	"place" integer NOT NULL,
	"amount" bigint NOT NULL,
	"time" timestamp (3) with time zone NOT NULL,
	CONSTRAINT "packet_team_member_team_id_user_id_pk" PRIMARY KEY("team_id","user_id")
);
--> statement-breakpoint
CREATE TABLE "team_terms" (
	"shop_id" text PRIMARY KEY NOT NULL,
	"terms" jsonb NOT NULL
);
--> statement-breakpoint
CREATE TABLE "allocation" (
	"id" text PRIMARY KEY NOT NULL,
	"team_id" text NOT NULL,
	"kind" text NOT NULL,
	"state" text DEFAULT 'open' NOT NULL,
	"publisher_id" text NOT NULL,
	"taker_id" text DEFAULT '' NOT NULL,
	"images" text[] NOT NULL,
	"code" text NOT NULL,
	"color" text NOT NULL,
	"size" text NOT NULL,
	"num" text NOT NULL,
	"price" text NOT NULL,
	"freight" text NOT NULL,
	"total" text NOT NULL,
	"remark" text NOT NULL,
	"receiving_id" text NOT NULL,
	"receiving_name" text NOT NULL,
	"receiving_phone" text NOT NULL,
	"receiving_address" text NOT NULL,
	"supplier_id" text NOT NULL,
	"supplier_name" text NOT NULL,
	"supplier_phone" text NOT NULL,
	"supplier_address" text NOT NULL,
	"courier_name" text DEFAULT '' NOT NULL,
	"courier_code" text DEFAULT '' NOT NULL,
	"tracking_number" text DEFAULT '' NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	"update_time" timestamp (3) with time zone NOT NULL,
	"taken_time" timestamp (3) with time zone,
	"done_time" timestamp (3) with time zone,
	"hidden_for_publisher" boolean DEFAULT false NOT NULL,
	"hidden_for_taker" boolean DEFAULT false NOT NULL
);
--> statement-breakpoint
CREATE TABLE "allocation_comment" (
	"id" text PRIMARY KEY NOT NULL,
	"order_id" text NOT NULL,
	"user_id" text NOT NULL,
	"thread_id" text NOT NULL,
	"content" text NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "team_comment" (
	"id" text PRIMARY KEY NOT NULL,
	"team_post_id" text NOT NULL,
	"user_id" text NOT NULL,
	"target_user_id" text DEFAULT '' NOT NULL,
	"content" text NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "team_label" (
	"id" text PRIMARY KEY NOT NULL,
	"team_id" text NOT NULL,
	"name" text NOT NULL,
	"paused" boolean DEFAULT false NOT NULL
);
--> statement-breakpoint
CREATE TABLE "team_like" (
	"team_post_id" text NOT NULL,
	"user_id" text NOT NULL,
	CONSTRAINT "team_like_team_post_id_user_id_pk" PRIMARY KEY("team_post_id","user_id")
);
--> statement-breakpoint
CREATE TABLE "team_post" (
	"id" text PRIMARY KEY NOT NULL,
	"team_id" text NOT NULL,
	"post_id" text NOT NULL,
	"user_id" text NOT NULL,
	"label_id" text DEFAULT '' NOT NULL,
	"essence" boolean DEFAULT false NOT NULL,
	"pinned" boolean DEFAULT false NOT NULL,
	"priced" boolean DEFAULT true NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "address_change" (
	"id" text PRIMARY KEY NOT NULL,
	"order_id" text NOT NULL,
	"address" text NOT NULL,
	"province_id" text NOT NULL,
	"state" text DEFAULT 'asked' NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "after_sale" (
	"id" text PRIMARY KEY NOT NULL,
	"order_id" text NOT NULL,
	"parcel_id" text NOT NULL,
	"item_id" text NOT NULL,
	"buyer_id" text NOT NULL,
	"supplier_id" text NOT NULL,
	"staff_id" text DEFAULT '' NOT NULL,
	"distributor_id" text DEFAULT '' NOT NULL,
	"kind" text NOT NULL,
	"state" text DEFAULT 'applied' NOT NULL,
	"reason" text NOT NULL,
	"explanation" text DEFAULT '' NOT NULL,
	"images" jsonb DEFAULT '[]'::jsonb NOT NULL,
	"examine_remark" text DEFAULT '' NOT NULL,
	"return_name" text DEFAULT '' NOT NULL,
	"return_phone" text DEFAULT '' NOT NULL,
	"return_address" text DEFAULT '' NOT NULL,
	"logistics_code" text DEFAULT '' NOT NULL,
	"logistics_company" text DEFAULT '' NOT NULL,
	"logistics_number" text DEFAULT '' NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	"examine_time" timestamp (3) with time zone,
	"post_time" timestamp (3) with time zone,
	"end_time" timestamp (3) with time zone,
	"returned" bigint,
	"hidden_for_supplier" boolean DEFAULT false NOT NULL,
	"hidden_for_staff" boolean DEFAULT false NOT NULL
);
--> statement-breakpoint
CREATE TABLE "bill_line" (
	"user_id" text NOT NULL,
	"sku_id" text NOT NULL,
	"post_id" text NOT NULL,
	"num" integer NOT NULL,
	"price" bigint NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	CONSTRAINT "bill_line_user_id_sku_id_pk" PRIMARY KEY("user_id","sku_id"),
	CONSTRAINT "bill_line_num" CHECK ("bill_line"."num" > 0)
);
--> statement-breakpoint
CREATE TABLE "courier_trace" (
	"code" text NOT NULL,
	"number" text NOT NULL,
	"state" integer DEFAULT 0 NOT NULL,
	"entries" jsonb DEFAULT '[]'::jsonb NOT NULL,
	"next_time" timestamp (3) with time zone,
	CONSTRAINT "courier_trace_code_number_pk" PRIMARY KEY("code","number")
);
--> statement-breakpoint
CREATE TABLE "freight_template" (
	"id" text PRIMARY KEY NOT NULL,
	"user_id" text NOT NULL,
	"province_ids" jsonb NOT NULL,
	"type" text NOT NULL,
	"first_num" integer NOT NULL,
	"first_freight" bigint NOT NULL,
	"continuous_num" integer NOT NULL,
	"continuous_freight" bigint NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "goods_money_top_up" (
	"id" text PRIMARY KEY NOT NULL,
	"partner_id" text NOT NULL,
	"supplier_id" text NOT NULL,
	"order_id" text NOT NULL,
	"cents" bigint NOT NULL,
	"paid_time" timestamp (3) with time zone,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "order_item" (
	"id" text PRIMARY KEY NOT NULL,
	"order_id" text NOT NULL,
	"parcel_id" text NOT NULL,
	"product_id" text NOT NULL,
	"source_product_id" text NOT NULL,
	"sku_id" text NOT NULL,
	"image" text DEFAULT '' NOT NULL,
	"name" text NOT NULL,
	"code" text DEFAULT '' NOT NULL,
	"color" text NOT NULL,
	"size" text NOT NULL,
	"num" integer NOT NULL,
	"pieces" integer DEFAULT 1 NOT NULL,
	"weight" text DEFAULT '' NOT NULL,
	"tag_price" bigint,
	"regular_price" bigint NOT NULL,
	"price" bigint NOT NULL,
	"partner_price" bigint,
	"rebate" bigint DEFAULT 0 NOT NULL,
	"paid" bigint DEFAULT 0 NOT NULL,
	"commission" bigint DEFAULT 0 NOT NULL,
	"refunded" bigint DEFAULT 0 NOT NULL,
	"restocked" boolean DEFAULT false NOT NULL,
	"case_state" text DEFAULT 'none' NOT NULL,
	"after_sale_id" text DEFAULT '' NOT NULL,
	"case_kind" text DEFAULT '' NOT NULL,
	CONSTRAINT "order_item_num" CHECK ("order_item"."num" > 0 and "order_item"."pieces" > 0),
	CONSTRAINT "order_item_refunded" CHECK ("order_item"."refunded" between 0 and "order_item"."paid")
);
--> statement-breakpoint
CREATE TABLE "parcel" (
	"id" text PRIMARY KEY NOT NULL,
	"order_id" text NOT NULL,
	"side" text DEFAULT 'mall' NOT NULL,
	"supplier_id" text NOT NULL,
	"supplier_name" text DEFAULT '' NOT NULL,
	"distributor_id" text DEFAULT '' NOT NULL,
	"distributor_name" text DEFAULT '' NOT NULL,
	"staff_id" text DEFAULT '' NOT NULL,
	"text" text DEFAULT '' NOT NULL,
	"words" text[] DEFAULT '{}' NOT NULL,
	"state" text DEFAULT 'unpaid' NOT NULL,
	"reason" text DEFAULT '' NOT NULL,
	"goods" bigint NOT NULL,
	"new_price" bigint,
	"coupon" bigint DEFAULT 0 NOT NULL,
	"freight" bigint DEFAULT 0 NOT NULL,
	"freight_fixed" boolean DEFAULT false NOT NULL,
	"logistics_code" text DEFAULT '' NOT NULL,
	"logistics_company" text DEFAULT '' NOT NULL,
	"logistics_number" text DEFAULT '' NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	"pay_time" timestamp (3) with time zone,
	"delivery_time" timestamp (3) with time zone,
	"signed_time" timestamp (3) with time zone,
	"receiving_time" timestamp (3) with time zone,
	"close_time" timestamp (3) with time zone,
	"hidden_for_supplier" boolean DEFAULT false NOT NULL,
	"hidden_for_staff" boolean DEFAULT false NOT NULL,
	"hidden_for_distributor" boolean DEFAULT false NOT NULL
);
--> statement-breakpoint
CREATE TABLE "shop_order" (
	"id" text PRIMARY KEY NOT NULL,
	"side" text DEFAULT 'mall' NOT NULL,
	"buyer_id" text NOT NULL,
	"buyer_name" text DEFAULT '' NOT NULL,
	"buyer_head" text DEFAULT '' NOT NULL,
	"seller_id" text NOT NULL,
	"seller_name" text DEFAULT '' NOT NULL,
	"seller_head" text DEFAULT '' NOT NULL,
	"expert_id" text DEFAULT '' NOT NULL,
	"distributed" boolean DEFAULT false NOT NULL,
	"status" text DEFAULT 'unpaid' NOT NULL,
	"offline" boolean DEFAULT false NOT NULL,
	"paid_by" text DEFAULT '' NOT NULL,
	"goods" bigint NOT NULL,
	"coupon_id" text DEFAULT '' NOT NULL,
	"coupon" bigint DEFAULT 0 NOT NULL,
	"freight" bigint DEFAULT 0 NOT NULL,
	"total" bigint NOT NULL,
	"price_changed" boolean DEFAULT false NOT NULL,
	"receiving_id" text DEFAULT '' NOT NULL,
	"receiving_name" text DEFAULT '' NOT NULL,
	"receiving_phone" text DEFAULT '' NOT NULL,
	"receiving_address" text DEFAULT '' NOT NULL,
	"province_id" text DEFAULT '' NOT NULL,
	"city_id" text DEFAULT '' NOT NULL,
	"region_id" text DEFAULT '' NOT NULL,
	"street" text DEFAULT '' NOT NULL,
	"shipper_name" text DEFAULT '' NOT NULL,
	"shipper_phone" text DEFAULT '' NOT NULL,
	"delivery_method" text DEFAULT '1' NOT NULL,
	"remark" text DEFAULT '' NOT NULL,
	"hidden_for_buyer" boolean DEFAULT false NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	CONSTRAINT "shop_order_total" CHECK ("shop_order"."total" >= 0)
);
--> statement-breakpoint
CREATE TABLE "expert" (
	"user_id" text PRIMARY KEY NOT NULL,
	"shop_id" text NOT NULL,
	"name" text NOT NULL,
	"phone" text NOT NULL,
	"address" text NOT NULL,
	"price" bigint NOT NULL,
	"inviter_id" text DEFAULT '' NOT NULL,
	"reward" bigint DEFAULT 0 NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "expert_terms" (
	"shop_id" text PRIMARY KEY NOT NULL,
	"threshold" bigint NOT NULL,
	"invitation_reward" bigint DEFAULT 0 NOT NULL,
	"coupons" integer DEFAULT 0 NOT NULL
);
--> statement-breakpoint
CREATE TABLE "expert_wish" (
	"id" text PRIMARY KEY NOT NULL,
	"user_id" text NOT NULL,
	"shop_id" text NOT NULL,
	"name" text NOT NULL,
	"phone" text NOT NULL,
	"address" text NOT NULL,
	"inviter_id" text DEFAULT '' NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "partner_terms" (
	"shop_id" text PRIMARY KEY NOT NULL,
	"one_discount_a" text DEFAULT '' NOT NULL,
	"one_discount_b" text DEFAULT '' NOT NULL,
	"two_discount_a" text DEFAULT '' NOT NULL,
	"two_discount_b" text DEFAULT '' NOT NULL,
	"commission_rate_one" text DEFAULT '' NOT NULL,
	"commission_rate_two" text DEFAULT '' NOT NULL,
	"price" bigint,
	"agency_fee" bigint,
	"single" bigint DEFAULT 0 NOT NULL,
	"num" integer DEFAULT 0 NOT NULL,
	"invitation_reward" bigint DEFAULT 0 NOT NULL
);
--> statement-breakpoint
CREATE TABLE "partnership" (
	"id" text PRIMARY KEY NOT NULL,
	"partner_id" text NOT NULL,
	"supplier_id" text NOT NULL,
	"state" text NOT NULL,
	"name" text DEFAULT '' NOT NULL,
	"phone" text DEFAULT '' NOT NULL,
	"wechat" text DEFAULT '' NOT NULL,
	"address" text DEFAULT '' NOT NULL,
	"message" text DEFAULT '' NOT NULL,
	"pay_type" text DEFAULT '5' NOT NULL,
	"price" bigint DEFAULT 0 NOT NULL,
	"agency_fee" bigint DEFAULT 0 NOT NULL,
	"inviter_id" text DEFAULT '' NOT NULL,
	"reward" bigint DEFAULT 0 NOT NULL,
	"credited" boolean DEFAULT false NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	"examine_time" timestamp (3) with time zone
);
--> statement-breakpoint
CREATE TABLE "bill_book" (
	"shop_id" text PRIMARY KEY NOT NULL,
	"day" text DEFAULT '' NOT NULL,
	"bills" integer DEFAULT 0 NOT NULL,
	"records" integer DEFAULT 0 NOT NULL,
	"couriers" jsonb DEFAULT '[]'::jsonb NOT NULL,
	"staff" jsonb DEFAULT '[]'::jsonb NOT NULL,
	"alipay_account" text DEFAULT '' NOT NULL,
	"wxpay_account" text DEFAULT '' NOT NULL,
	"regions" jsonb DEFAULT '[]'::jsonb NOT NULL,
	"upload_key" text DEFAULT '' NOT NULL
);
--> statement-breakpoint
CREATE TABLE "bill_customer" (
	"id" text PRIMARY KEY NOT NULL,
	"shop_id" text NOT NULL,
	"name" text NOT NULL,
	"simplify" text DEFAULT '' NOT NULL,
	"account_type" text DEFAULT '' NOT NULL,
	"region" text NOT NULL,
	"address" text DEFAULT '' NOT NULL,
	"contact_name" text DEFAULT '' NOT NULL,
	"phone" text DEFAULT '' NOT NULL,
	"price_key" text DEFAULT '' NOT NULL,
	"price_type" text DEFAULT '' NOT NULL,
	"create_user_name" text NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	"text" text NOT NULL,
	"words" text[] NOT NULL
);
--> statement-breakpoint
CREATE TABLE "revenue_record" (
	"id" text PRIMARY KEY NOT NULL,
	"shop_id" text NOT NULL,
	"code" text NOT NULL,
	"saved" boolean DEFAULT false NOT NULL,
	"bill_code" text DEFAULT '' NOT NULL,
	"customer_id" text NOT NULL,
	"customer_name" text NOT NULL,
	"statement_time" timestamp (3) with time zone NOT NULL,
	"amount" bigint DEFAULT 0 NOT NULL,
	"our_account" text DEFAULT '' NOT NULL,
	"payment_method" text DEFAULT '' NOT NULL,
	"expense_item" text DEFAULT '' NOT NULL,
	"remark" text DEFAULT '' NOT NULL,
	"create_user_name" text DEFAULT '' NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	"examine_time" timestamp (3) with time zone,
	"write_off_amount" bigint DEFAULT 0 NOT NULL,
	"write_off_time" timestamp (3) with time zone,
	"text" text DEFAULT '' NOT NULL,
	"words" text[] DEFAULT '{}' NOT NULL
);
--> statement-breakpoint
CREATE TABLE "sales_bill" (
	"id" text PRIMARY KEY NOT NULL,
	"shop_id" text NOT NULL,
	"code" text NOT NULL,
	"saved" boolean DEFAULT false NOT NULL,
	"share_key" text NOT NULL,
	"bill_time" timestamp (3) with time zone NOT NULL,
	"customer_id" text DEFAULT '' NOT NULL,
	"customer_name" text DEFAULT '' NOT NULL,
	"region" text DEFAULT '' NOT NULL,
	"warehouse_id" text DEFAULT '' NOT NULL,
	"staff_name" text DEFAULT '' NOT NULL,
	"staff_code" text DEFAULT '' NOT NULL,
	"remark" text DEFAULT '' NOT NULL,
	"freight_method" text DEFAULT '' NOT NULL,
	"logistics_name" text DEFAULT '' NOT NULL,
	"logistics_number" text DEFAULT '' NOT NULL,
	"deliverable" boolean DEFAULT false NOT NULL,
	"pieces" integer DEFAULT 0 NOT NULL,
	"goods" bigint DEFAULT 0 NOT NULL,
	"freight" bigint DEFAULT 0 NOT NULL,
	"locked" boolean DEFAULT false NOT NULL,
	"printed" boolean DEFAULT false NOT NULL,
	"text" text DEFAULT '' NOT NULL,
	"words" text[] DEFAULT '{}' NOT NULL
);
--> statement-breakpoint
CREATE TABLE "sales_bill_line" (
	"bill_id" text NOT NULL,
	"place" integer NOT NULL,
	"sku_id" text NOT NULL,
	"product_id" text NOT NULL,
	"code" text NOT NULL,
	"image" text DEFAULT '' NOT NULL,
	"color" text NOT NULL,
	"size" text NOT NULL,
	"num" integer NOT NULL,
	"price" bigint NOT NULL,
	"tag_price" bigint,
	"stocked" boolean NOT NULL,
	CONSTRAINT "sales_bill_line_bill_id_place_pk" PRIMARY KEY("bill_id","place"),
	CONSTRAINT "sales_bill_line_num" CHECK ("sales_bill_line"."num" > 0 and "sales_bill_line"."price" >= 0)
);
--> statement-breakpoint
CREATE TABLE "transfer_order" (
	"id" text PRIMARY KEY NOT NULL,
	"shop_id" text NOT NULL,
	"goods" jsonb NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	"received_time" timestamp (3) with time zone
);
--> statement-breakpoint
CREATE TABLE "warehouse" (
	"id" text PRIMARY KEY NOT NULL,
	"company_id" text NOT NULL,
	"name" text NOT NULL
);
--> statement-breakpoint
CREATE TABLE "warehouse_stock" (
	"warehouse_id" text NOT NULL,
	"sku_id" text NOT NULL,
	"stock" integer NOT NULL,
	CONSTRAINT "warehouse_stock_warehouse_id_sku_id_pk" PRIMARY KEY("warehouse_id","sku_id")
);
--> statement-breakpoint
CREATE TABLE "long_frame" (
	"id" text PRIMARY KEY NOT NULL,
	"user_id" text NOT NULL,
	"frame" jsonb NOT NULL,
	"time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "notice" (
	"id" text PRIMARY KEY NOT NULL,
	"user_id" text NOT NULL,
	"kind" text NOT NULL,
	"title" text NOT NULL,
	"message" text DEFAULT '' NOT NULL,
	"about_id" text DEFAULT '' NOT NULL,
	"order_id" text DEFAULT '' NOT NULL,
	"buyer_name" text DEFAULT '' NOT NULL,
	"image" text DEFAULT '' NOT NULL,
	"read" boolean DEFAULT false NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "balance" (
	"owner" text NOT NULL,
	"kind" text NOT NULL,
	"at" text DEFAULT '' NOT NULL,
	"cents" bigint NOT NULL,
	CONSTRAINT "balance_owner_kind_at_pk" PRIMARY KEY("owner","kind","at"),
	CONSTRAINT "balance_covered" CHECK ("balance"."cents" >= 0)
);
--> statement-breakpoint
CREATE TABLE "entry" (
	"id" text PRIMARY KEY NOT NULL,
	"transfer_id" text NOT NULL,
	"owner" text NOT NULL,
	"kind" text NOT NULL,
	"at" text DEFAULT '' NOT NULL,
	"cents" bigint NOT NULL,
	"category" integer DEFAULT 0 NOT NULL,
	"title" text DEFAULT '' NOT NULL,
	"remark" text DEFAULT '' NOT NULL,
	"partner_id" text DEFAULT '' NOT NULL,
	"of_id" text DEFAULT '' NOT NULL,
	"time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "payee" (
	"user_id" text PRIMARY KEY NOT NULL,
	"open_id" text NOT NULL,
	"name" text NOT NULL
);
--> statement-breakpoint
CREATE TABLE "payment" (
	"id" text PRIMARY KEY NOT NULL,
	"key" text NOT NULL,
	"provider" text NOT NULL,
	"purpose" text NOT NULL,
	"ref_id" text NOT NULL,
	"user_id" text NOT NULL,
	"cents" bigint NOT NULL,
	"refunded" bigint DEFAULT 0 NOT NULL,
	"state" text DEFAULT 'waiting' NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	"paid_time" timestamp (3) with time zone
);
--> statement-breakpoint
CREATE TABLE "recharge" (
	"id" text PRIMARY KEY NOT NULL,
	"shop_id" text NOT NULL,
	"member_id" text NOT NULL,
	"price" bigint NOT NULL,
	"bonus" bigint NOT NULL,
	"staff_id" text DEFAULT '' NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	"paid_time" timestamp (3) with time zone
);
--> statement-breakpoint
CREATE TABLE "recharge_offer" (
	"shop_id" text PRIMARY KEY NOT NULL,
	"price" bigint NOT NULL,
	"bonus" bigint NOT NULL
);
--> statement-breakpoint
CREATE TABLE "share" (
	"id" text PRIMARY KEY NOT NULL,
	"of_id" text NOT NULL,
	"parcel_id" text DEFAULT '' NOT NULL,
	"item_id" text DEFAULT '' NOT NULL,
	"user_id" text NOT NULL,
	"role" text NOT NULL,
	"supplier_id" text NOT NULL,
	"staff_id" text DEFAULT '' NOT NULL,
	"side" text DEFAULT 'mall' NOT NULL,
	"distributor_id" text DEFAULT '' NOT NULL,
	"pieces" integer DEFAULT 0 NOT NULL,
	"staff_earnings" bigint DEFAULT 0 NOT NULL,
	"cents" bigint NOT NULL,
	"source" text NOT NULL,
	"source_id" text DEFAULT '' NOT NULL,
	"payer_id" text NOT NULL,
	"state" text NOT NULL,
	"time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "withdrawal" (
	"id" text PRIMARY KEY NOT NULL,
	"user_id" text NOT NULL,
	"cents" bigint NOT NULL,
	"charge" bigint NOT NULL,
	"open_id" text NOT NULL,
	"wechat_name" text NOT NULL,
	"state" text DEFAULT 'applied' NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	"end_time" timestamp (3) with time zone
);
--> statement-breakpoint
CREATE TABLE "region_company" (
	"id" text PRIMARY KEY NOT NULL,
	"name" text NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "region_label" (
	"company_id" text NOT NULL,
	"label" text NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	CONSTRAINT "region_label_company_id_label_pk" PRIMARY KEY("company_id","label")
);
--> statement-breakpoint
CREATE TABLE "region_rank" (
	"company_id" text NOT NULL,
	"rank" text NOT NULL,
	"unit" text NOT NULL,
	"detail" text NOT NULL,
	"diameter" text NOT NULL,
	CONSTRAINT "region_rank_company_id_rank_pk" PRIMARY KEY("company_id","rank")
);
--> statement-breakpoint
CREATE TABLE "region_user" (
	"id" text PRIMARY KEY NOT NULL,
	"company_id" text NOT NULL,
	"kind" text NOT NULL,
	"name" text NOT NULL,
	"phone" text NOT NULL,
	"start_time" text DEFAULT '' NOT NULL,
	"end_time" text DEFAULT '' NOT NULL,
	"stopped" boolean DEFAULT false NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	"shop_name" text DEFAULT '' NOT NULL,
	"address" text DEFAULT '' NOT NULL,
	"longitude" double precision DEFAULT 0 NOT NULL,
	"latitude" double precision DEFAULT 0 NOT NULL,
	"province" text DEFAULT '' NOT NULL,
	"image" text DEFAULT '' NOT NULL,
	"rank" text DEFAULT '' NOT NULL,
	"label" text DEFAULT '' NOT NULL,
	"may" text DEFAULT 'look' NOT NULL,
	"provinces" jsonb DEFAULT '[]'::jsonb NOT NULL,
	"password_hash" text DEFAULT '' NOT NULL,
	"words" text GENERATED ALWAYS AS (name || ' ' || phone || ' ' || shop_name || ' ' || label) STORED NOT NULL
);
--> statement-breakpoint
CREATE TABLE "library_color" (
	"id" text PRIMARY KEY NOT NULL,
	"user_id" text NOT NULL,
	"name" text NOT NULL
);
--> statement-breakpoint
CREATE TABLE "library_size" (
	"id" text PRIMARY KEY NOT NULL,
	"user_id" text NOT NULL,
	"name" text NOT NULL,
	"kind" text NOT NULL,
	"pieces" integer DEFAULT 1 NOT NULL
);
--> statement-breakpoint
CREATE TABLE "library_watermark" (
	"id" text PRIMARY KEY NOT NULL,
	"user_id" text NOT NULL,
	"type" text NOT NULL,
	"content" text NOT NULL,
	"color" text NOT NULL,
	"size" text NOT NULL,
	"shadow" text NOT NULL,
	"transparency" text NOT NULL
);
--> statement-breakpoint
CREATE TABLE "spec_image" (
	"id" text PRIMARY KEY NOT NULL,
	"user_id" text NOT NULL,
	"kind" text NOT NULL,
	"image" text NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "asked_log" (
	"user_id" text PRIMARY KEY NOT NULL,
	"asked_time" timestamp (3) with time zone NOT NULL,
	"received_time" timestamp (3) with time zone,
	"log" text DEFAULT '' NOT NULL
);
--> statement-breakpoint
CREATE TABLE "opinion" (
	"id" text PRIMARY KEY NOT NULL,
	"user_id" text NOT NULL,
	"type" text NOT NULL,
	"respondent_user_id" text NOT NULL,
	"content" text NOT NULL,
	"image" text DEFAULT '' NOT NULL,
	"chat_id" text DEFAULT '' NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "point_balance" (
	"user_id" text PRIMARY KEY NOT NULL,
	"points" integer NOT NULL,
	CONSTRAINT "point_balance_covered" CHECK ("point_balance"."points" >= 0)
);
--> statement-breakpoint
CREATE TABLE "point_move" (
	"id" text PRIMARY KEY NOT NULL,
	"user_id" text NOT NULL,
	"kind" text NOT NULL,
	"points" integer NOT NULL,
	"name" text NOT NULL,
	"day" text NOT NULL,
	"time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "point_prize" (
	"id" text PRIMARY KEY NOT NULL,
	"place" integer NOT NULL,
	"name" text NOT NULL,
	"points" integer NOT NULL,
	"weight" integer NOT NULL
);
--> statement-breakpoint
CREATE TABLE "push_keys" (
	"id" text PRIMARY KEY NOT NULL,
	"public_key" text NOT NULL,
	"private_key" text NOT NULL
);
--> statement-breakpoint
CREATE TABLE "push_notice" (
	"id" text PRIMARY KEY NOT NULL,
	"user_id" text NOT NULL,
	"notice" jsonb NOT NULL,
	"time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "push_subscription" (
	"token_hash" text PRIMARY KEY NOT NULL,
	"user_id" text NOT NULL,
	"endpoint" text NOT NULL,
	"p256dh" text NOT NULL,
	"auth" text NOT NULL
);
--> statement-breakpoint
CREATE TABLE "answered_request" (
	"user_id" text NOT NULL,
	"request_id" text NOT NULL,
	"answer" jsonb,
	"time" timestamp (3) with time zone NOT NULL,
	CONSTRAINT "answered_request_user_id_request_id_pk" PRIMARY KEY("user_id","request_id")
);
--> statement-breakpoint
CREATE TABLE "upload" (
	"address" text PRIMARY KEY NOT NULL,
	"user_id" text NOT NULL,
	"bytes" bigint NOT NULL,
	"time" timestamp (3) with time zone NOT NULL,
	"named_time" timestamp (3) with time zone,
	"secret" text DEFAULT '' NOT NULL
);
--> statement-breakpoint
CREATE TABLE "chat" (
	"id" text PRIMARY KEY NOT NULL,
	"kind" text NOT NULL,
	"last_place" bigint DEFAULT 0 NOT NULL,
	"members" integer DEFAULT 1 NOT NULL,
	"muted" boolean DEFAULT false NOT NULL,
	"pair" text,
	CONSTRAINT "chat_pair_unique" UNIQUE("pair")
);
--> statement-breakpoint
CREATE TABLE "chat_member" (
	"chat_id" text NOT NULL,
	"user_id" text NOT NULL,
	"read_place" bigint DEFAULT 0 NOT NULL,
	"muted" boolean DEFAULT false NOT NULL,
	"last_place" bigint DEFAULT 0 NOT NULL,
	"last_time" timestamp (3) with time zone,
	"role" text DEFAULT '0' NOT NULL,
	"note_name" text DEFAULT '' NOT NULL,
	"may_publish" boolean DEFAULT false NOT NULL,
	"may_invite" boolean DEFAULT false NOT NULL,
	"pinned" boolean DEFAULT false NOT NULL,
	"synced" boolean DEFAULT false NOT NULL,
	"mass_time" timestamp (3) with time zone,
	"join_time" timestamp (3) with time zone NOT NULL,
	"visit_time" timestamp (3) with time zone,
	CONSTRAINT "chat_member_chat_id_user_id_pk" PRIMARY KEY("chat_id","user_id")
);
--> statement-breakpoint
CREATE TABLE "mass_message" (
	"id" text PRIMARY KEY NOT NULL,
	"user_id" text NOT NULL,
	"message" text NOT NULL,
	"images" text[] NOT NULL,
	"time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "message" (
	"chat_id" text NOT NULL,
	"place" bigint NOT NULL,
	"sender_id" text NOT NULL,
	"key" text NOT NULL,
	"type" smallint NOT NULL,
	"body" text NOT NULL,
	"duration" text DEFAULT '' NOT NULL,
	"order_id" text DEFAULT '' NOT NULL,
	"time" timestamp (3) with time zone NOT NULL,
	CONSTRAINT "message_chat_id_place_pk" PRIMARY KEY("chat_id","place")
);
--> statement-breakpoint
CREATE TABLE "team" (
	"id" text PRIMARY KEY NOT NULL,
	"owner_id" text NOT NULL,
	"name" text NOT NULL,
	"head" text DEFAULT '' NOT NULL,
	"description" text DEFAULT '' NOT NULL,
	"notice" text DEFAULT '' NOT NULL,
	"publish_rule" smallint DEFAULT 0 NOT NULL,
	"invite_rule" smallint DEFAULT 0 NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
CREATE UNIQUE INDEX "account_phone" ON "account" USING btree ("phone");--> statement-breakpoint
CREATE INDEX "account_company" ON "account" USING btree ("company_id");--> statement-breakpoint
CREATE INDEX "account_staff" ON "account" USING btree ("company_id") WHERE "account"."sys_level" = '88';--> statement-breakpoint
CREATE INDEX "account_birthday" ON "account" USING btree (right("birthday", 5)) WHERE "account"."birthday" <> '';--> statement-breakpoint
CREATE INDEX "account_name" ON "account" USING gin ((string_to_array(translate("name", 'ABCDEFGHIJKLMNOPQRSTUVWXYZ', 'abcdefghijklmnopqrstuvwxyz'), null) || string_to_array(regexp_replace(translate("name", 'ABCDEFGHIJKLMNOPQRSTUVWXYZ', 'abcdefghijklmnopqrstuvwxyz'), '(.)(.)', '\1\2 ', 'g'), ' ') || string_to_array(regexp_replace(substr(translate("name", 'ABCDEFGHIJKLMNOPQRSTUVWXYZ', 'abcdefghijklmnopqrstuvwxyz'), 2), '(.)(.)', '\1\2 ', 'g'), ' '))) WITH (fastupdate=false);--> statement-breakpoint
CREATE UNIQUE INDEX "account_union" ON "account" USING btree ("union_id") WHERE union_id <> '';--> statement-breakpoint
CREATE INDEX "address_user" ON "address" USING btree ("user_id","type","create_time");--> statement-breakpoint
CREATE INDEX "session_user" ON "session" USING btree ("user_id");--> statement-breakpoint
CREATE INDEX "sms_code_phone" ON "sms_code" USING btree ("phone","type");--> statement-breakpoint
CREATE INDEX "category_user" ON "category" USING btree ("user_id");--> statement-breakpoint
CREATE UNIQUE INDEX "category_name" ON "category" USING btree ("user_id","parent_id","name");--> statement-breakpoint
CREATE INDEX "follow_followed" ON "follow" USING btree ("followed_id","create_time");--> statement-breakpoint
CREATE INDEX "follow_directory" ON "follow" USING btree ("follower_id","place" collate "C","followed_id") WHERE "follow"."place" <> '';--> statement-breakpoint
CREATE INDEX "shop_day_shop" ON "shop_day" USING btree ("shop_id","day");--> statement-breakpoint
CREATE INDEX "visit_time" ON "visit" USING btree ("shop_id","side","time");--> statement-breakpoint
CREATE INDEX "agency_seller" ON "agency" USING btree ("seller_id","state","create_time");--> statement-breakpoint
CREATE UNIQUE INDEX "agency_once" ON "agency" USING btree ("agent_id","seller_id") WHERE "agency"."state" <> 'refused';--> statement-breakpoint
CREATE INDEX "agency_agent" ON "agency" USING btree ("agent_id","create_time");--> statement-breakpoint
CREATE INDEX "physical_store_user" ON "physical_store" USING btree ("user_id");--> statement-breakpoint
CREATE INDEX "listing_order" ON "listing" USING btree ("owner_id","state" DESC NULLS FIRST,"time" DESC NULLS FIRST,"product_id");--> statement-breakpoint
CREATE INDEX "listing_offers" ON "listing" USING btree ("owner_id","state" DESC NULLS FIRST,"time" DESC NULLS FIRST,"product_id") WHERE "listing"."price_type" = '2';--> statement-breakpoint
CREATE INDEX "listing_sold" ON "listing" USING btree ("owner_id","time") WHERE "listing"."sold";--> statement-breakpoint
CREATE INDEX "listing_new" ON "listing" USING btree ("owner_id","create_time" DESC NULLS FIRST);--> statement-breakpoint
CREATE INDEX "listing_words" ON "listing" USING gin ("words") WITH (fastupdate=false);--> statement-breakpoint
CREATE INDEX "product_owner" ON "product" USING btree ("owner_id");--> statement-breakpoint
CREATE UNIQUE INDEX "product_source" ON "product" USING btree ("source_product_id","owner_id","space_id") WHERE "product"."source_product_id" <> '' and "product"."deleted_time" is null;--> statement-breakpoint
CREATE UNIQUE INDEX "product_copied" ON "product" USING btree ("copied_product_id","owner_id") WHERE "product"."copied_product_id" <> '' and "product"."deleted_time" is null;--> statement-breakpoint
CREATE UNIQUE INDEX "product_draft" ON "product" USING btree ("owner_id","draft_id");--> statement-breakpoint
CREATE INDEX "product_category_order" ON "product_category" USING btree ("category_id","state" DESC NULLS FIRST,"time" DESC NULLS FIRST,"product_id");--> statement-breakpoint
CREATE UNIQUE INDEX "sku_variant" ON "sku" USING btree ("product_id","color","size","size_type");--> statement-breakpoint
CREATE INDEX "stock_move_product" ON "stock_move" USING btree ("product_id");--> statement-breakpoint
CREATE UNIQUE INDEX "audience_choice" ON "audience" USING btree ("owner_id","hash");--> statement-breakpoint
CREATE INDEX "audience_public" ON "audience" USING btree ("owner_id") WHERE kind = '0';--> statement-breakpoint
CREATE INDEX "post_seen" ON "post" USING btree ("audience_id","place") WHERE deleted_time is null and state in ('1', '2');--> statement-breakpoint
CREATE INDEX "post_films" ON "post" USING btree ("audience_id","place") WHERE deleted_time is null and state in ('1', '2') and is_video;--> statement-breakpoint
CREATE INDEX "post_owner" ON "post" USING btree ("owner_id","place") WHERE deleted_time is null;--> statement-breakpoint
CREATE INDEX "post_removed" ON "post" USING btree ("owner_id","place") WHERE deleted_time is null and state = '0';--> statement-breakpoint
CREATE INDEX "post_shelved" ON "post" USING btree ("owner_id",(state = '0'),coalesce(shelf_time, create_time)) WHERE deleted_time is null and state <> '3';--> statement-breakpoint
CREATE UNIQUE INDEX "post_draft" ON "post" USING btree ("owner_id","draft_id");--> statement-breakpoint
CREATE INDEX "post_source" ON "post" USING btree ("source_product_id") WHERE source_product_id <> '';--> statement-breakpoint
CREATE INDEX "post_comment_post" ON "post_comment" USING btree ("post_id","create_time");--> statement-breakpoint
CREATE INDEX "post_comment_user" ON "post_comment" USING btree ("user_id");--> statement-breakpoint
CREATE INDEX "post_like_user" ON "post_like" USING btree ("user_id");--> statement-breakpoint
CREATE INDEX "post_tag_post" ON "post_tag" USING btree ("post_id");--> statement-breakpoint
CREATE INDEX "customer_time" ON "customer" USING btree ("shop_id","side","time");--> statement-breakpoint
CREATE INDEX "friend_group_owner" ON "friend_group" USING btree ("owner_id","kind");--> statement-breakpoint
CREATE INDEX "relation_user" ON "relation" USING btree ("user_id");--> statement-breakpoint
CREATE INDEX "relation_black" ON "relation" USING btree ("owner_id") WHERE "relation"."black";--> statement-breakpoint
CREATE INDEX "relation_fan_group" ON "relation" USING btree ("owner_id","fan_group_id") WHERE "relation"."fan_group_id" <> '';--> statement-breakpoint
CREATE INDEX "relation_follow_group" ON "relation" USING btree ("owner_id","follow_group_id") WHERE "relation"."follow_group_id" <> '';--> statement-breakpoint
CREATE INDEX "space_owner" ON "space" USING btree ("owner_id","sorting");--> statement-breakpoint
CREATE INDEX "space_guest_time" ON "space_guest" USING btree ("space_id","time") WHERE "space_guest"."time" is not null;--> statement-breakpoint
CREATE INDEX "space_guest_user" ON "space_guest" USING btree ("user_id");--> statement-breakpoint
CREATE UNIQUE INDEX "cart_line_variant" ON "cart_line" USING btree ("user_id","sku_id","seller_id");--> statement-breakpoint
CREATE INDEX "cart_line_product" ON "cart_line" USING btree ("product_id");--> statement-breakpoint
CREATE INDEX "desk_record_time" ON "desk_record" USING btree ("time");--> statement-breakpoint
CREATE INDEX "lower_store_company" ON "lower_store" USING btree ("company_id","create_time");--> statement-breakpoint
CREATE INDEX "lower_store_staff" ON "lower_store" USING btree ("staff_id","create_time") WHERE "lower_store"."staff_id" <> '';--> statement-breakpoint
CREATE UNIQUE INDEX "price_application_user" ON "price_application" USING btree ("company_id","user_id");--> statement-breakpoint
CREATE INDEX "price_application_state" ON "price_application" USING btree ("company_id","state","create_time");--> statement-breakpoint
CREATE INDEX "staff_member_company" ON "staff_member" USING btree ("company_id");--> statement-breakpoint
CREATE INDEX "coupon_push_shop" ON "coupon_push" USING btree ("shop_id","create_time");--> statement-breakpoint
CREATE INDEX "coupon_template_shop" ON "coupon_template" USING btree ("shop_id");--> statement-breakpoint
CREATE INDEX "user_coupon_user" ON "user_coupon" USING btree ("user_id","shop_id");--> statement-breakpoint
CREATE INDEX "user_coupon_order" ON "user_coupon" USING btree ("order_id");--> statement-breakpoint
CREATE INDEX "blind_box_shop" ON "blind_box" USING btree ("shop_id");--> statement-breakpoint
CREATE UNIQUE INDEX "shop_coupon_slot" ON "shop_coupon" USING btree ("shop_id","slot");--> statement-breakpoint
CREATE UNIQUE INDEX "packet_team_captain" ON "packet_team" USING btree ("shop_id","captain_id");--> statement-breakpoint
CREATE UNIQUE INDEX "packet_team_place" ON "packet_team_member" USING btree ("team_id","place");--> statement-breakpoint
CREATE INDEX "allocation_team" ON "allocation" USING btree ("team_id","id");--> statement-breakpoint
CREATE INDEX "allocation_publisher" ON "allocation" USING btree ("publisher_id");--> statement-breakpoint
CREATE INDEX "allocation_taker" ON "allocation" USING btree ("taker_id");--> statement-breakpoint
CREATE INDEX "allocation_comment_order" ON "allocation_comment" USING btree ("order_id");--> statement-breakpoint
CREATE INDEX "allocation_comment_user" ON "allocation_comment" USING btree ("user_id");--> statement-breakpoint
CREATE INDEX "team_comment_post" ON "team_comment" USING btree ("team_post_id");--> statement-breakpoint
CREATE INDEX "team_comment_user" ON "team_comment" USING btree ("user_id");--> statement-breakpoint
CREATE INDEX "team_label_team" ON "team_label" USING btree ("team_id");--> statement-breakpoint
CREATE INDEX "team_like_user" ON "team_like" USING btree ("user_id");--> statement-breakpoint
CREATE UNIQUE INDEX "team_post_once" ON "team_post" USING btree ("team_id","post_id");--> statement-breakpoint
CREATE INDEX "team_post_list" ON "team_post" USING btree ("team_id","pinned","id");--> statement-breakpoint
CREATE INDEX "team_post_post" ON "team_post" USING btree ("post_id");--> statement-breakpoint
CREATE INDEX "address_change_order" ON "address_change" USING btree ("order_id");--> statement-breakpoint
CREATE INDEX "after_sale_buyer" ON "after_sale" USING btree ("buyer_id","create_time");--> statement-breakpoint
CREATE INDEX "after_sale_supplier" ON "after_sale" USING btree ("supplier_id","create_time");--> statement-breakpoint
CREATE INDEX "after_sale_distributor" ON "after_sale" USING btree ("distributor_id","create_time") WHERE "after_sale"."distributor_id" <> '';--> statement-breakpoint
CREATE INDEX "after_sale_open" ON "after_sale" USING btree ("supplier_id","state") WHERE "after_sale"."state" in ('applied', 'approved', 'posted', 'owed');--> statement-breakpoint
CREATE INDEX "freight_template_user" ON "freight_template" USING btree ("user_id");--> statement-breakpoint
CREATE INDEX "order_item_order" ON "order_item" USING btree ("order_id");--> statement-breakpoint
CREATE INDEX "parcel_order" ON "parcel" USING btree ("order_id");--> statement-breakpoint
CREATE INDEX "parcel_words" ON "parcel" USING gin ("words");--> statement-breakpoint
CREATE INDEX "parcel_supplier" ON "parcel" USING btree ("supplier_id","side","create_time");--> statement-breakpoint
CREATE INDEX "parcel_staff" ON "parcel" USING btree ("staff_id","side","create_time") WHERE "parcel"."staff_id" <> '';--> statement-breakpoint
CREATE INDEX "parcel_distributor" ON "parcel" USING btree ("distributor_id","create_time") WHERE "parcel"."distributor_id" <> '';--> statement-breakpoint
CREATE INDEX "parcel_paid" ON "parcel" USING btree ("supplier_id","pay_time") WHERE "parcel"."pay_time" is not null;--> statement-breakpoint
CREATE INDEX "parcel_paid_staff" ON "parcel" USING btree ("staff_id","pay_time") WHERE "parcel"."pay_time" is not null and "parcel"."staff_id" <> '';--> statement-breakpoint
CREATE INDEX "parcel_paid_distributor" ON "parcel" USING btree ("distributor_id","pay_time") WHERE "parcel"."pay_time" is not null and "parcel"."distributor_id" <> '';--> statement-breakpoint
CREATE INDEX "parcel_open" ON "parcel" USING btree ("supplier_id","state","create_time") WHERE "parcel"."state" in ('unpaid', 'suspended', 'paid', 'shipped', 'refunded');--> statement-breakpoint
CREATE INDEX "parcel_travelling" ON "parcel" USING btree ("logistics_code","logistics_number") WHERE "parcel"."state" = 'shipped';--> statement-breakpoint
CREATE INDEX "shop_order_buyer" ON "shop_order" USING btree ("buyer_id","side","create_time");--> statement-breakpoint
CREATE INDEX "shop_order_partner" ON "shop_order" USING btree ("seller_id","create_time") WHERE "shop_order"."distributed";--> statement-breakpoint
CREATE INDEX "shop_order_open_bought" ON "shop_order" USING btree ("buyer_id","status") WHERE "shop_order"."status" in ('unpaid', 'suspended', 'paid', 'shipped', 'refunded');--> statement-breakpoint
CREATE INDEX "shop_order_open_partner" ON "shop_order" USING btree ("seller_id","status") WHERE "shop_order"."distributed" and "shop_order"."status" in ('unpaid', 'paid', 'shipped');--> statement-breakpoint
CREATE INDEX "shop_order_unpaid" ON "shop_order" USING btree ("create_time") WHERE "shop_order"."status" = 'unpaid';--> statement-breakpoint
CREATE INDEX "expert_shop" ON "expert" USING btree ("shop_id","create_time");--> statement-breakpoint
CREATE INDEX "expert_inviter" ON "expert" USING btree ("inviter_id","create_time");--> statement-breakpoint
CREATE UNIQUE INDEX "partnership_current" ON "partnership" USING btree ("partner_id","supplier_id") WHERE "partnership"."state" in ('asked', 'granted');--> statement-breakpoint
CREATE INDEX "partnership_partner" ON "partnership" USING btree ("partner_id","supplier_id");--> statement-breakpoint
CREATE INDEX "partnership_supplier" ON "partnership" USING btree ("supplier_id","state","create_time");--> statement-breakpoint
CREATE INDEX "partnership_inviter" ON "partnership" USING btree ("inviter_id") WHERE "partnership"."inviter_id" <> '';--> statement-breakpoint
CREATE UNIQUE INDEX "bill_book_upload" ON "bill_book" USING btree ("upload_key") WHERE "bill_book"."upload_key" <> '';--> statement-breakpoint
CREATE INDEX "bill_customer_shop" ON "bill_customer" USING btree ("shop_id","create_time","id");--> statement-breakpoint
CREATE INDEX "bill_customer_words" ON "bill_customer" USING gin ("words");--> statement-breakpoint
CREATE UNIQUE INDEX "revenue_record_code" ON "revenue_record" USING btree ("shop_id","code");--> statement-breakpoint
CREATE INDEX "revenue_record_shop" ON "revenue_record" USING btree ("shop_id","statement_time","id") WHERE "revenue_record"."saved";--> statement-breakpoint
CREATE INDEX "revenue_record_bill" ON "revenue_record" USING btree ("shop_id","bill_code");--> statement-breakpoint
CREATE INDEX "revenue_record_words" ON "revenue_record" USING gin ("words");--> statement-breakpoint
CREATE UNIQUE INDEX "sales_bill_code" ON "sales_bill" USING btree ("shop_id","code");--> statement-breakpoint
CREATE INDEX "sales_bill_shop" ON "sales_bill" USING btree ("shop_id","bill_time","id") WHERE "sales_bill"."saved";--> statement-breakpoint
CREATE INDEX "sales_bill_customer" ON "sales_bill" USING btree ("customer_id","bill_time") WHERE "sales_bill"."customer_id" <> '';--> statement-breakpoint
CREATE INDEX "sales_bill_words" ON "sales_bill" USING gin ("words");--> statement-breakpoint
CREATE INDEX "transfer_order_shop" ON "transfer_order" USING btree ("shop_id","create_time","id");--> statement-breakpoint
CREATE UNIQUE INDEX "warehouse_name" ON "warehouse" USING btree ("company_id","name");--> statement-breakpoint
CREATE INDEX "notice_user" ON "notice" USING btree ("user_id","kind","create_time");--> statement-breakpoint
CREATE INDEX "notice_unread" ON "notice" USING btree ("user_id","kind") WHERE not "notice"."read";--> statement-breakpoint
CREATE INDEX "balance_at" ON "balance" USING btree ("at","kind") WHERE "balance"."at" <> '';--> statement-breakpoint
CREATE INDEX "entry_in" ON "entry" USING btree ("owner","kind","time") WHERE "entry"."cents" > 0;--> statement-breakpoint
CREATE INDEX "entry_out" ON "entry" USING btree ("owner","kind","time") WHERE "entry"."cents" < 0;--> statement-breakpoint
CREATE INDEX "entry_of" ON "entry" USING btree ("of_id");--> statement-breakpoint
CREATE UNIQUE INDEX "payment_key" ON "payment" USING btree ("key");--> statement-breakpoint
CREATE INDEX "payment_ref" ON "payment" USING btree ("ref_id");--> statement-breakpoint
CREATE INDEX "recharge_shop" ON "recharge" USING btree ("shop_id","member_id") WHERE "recharge"."paid_time" is not null;--> statement-breakpoint
CREATE INDEX "share_of" ON "share" USING btree ("of_id");--> statement-breakpoint
CREATE INDEX "share_user" ON "share" USING btree ("user_id","role","time");--> statement-breakpoint
CREATE INDEX "share_supplier" ON "share" USING btree ("supplier_id","role","time");--> statement-breakpoint
CREATE INDEX "share_held" ON "share" USING btree ("user_id") WHERE "share"."state" = 'held';--> statement-breakpoint
CREATE INDEX "withdrawal_user" ON "withdrawal" USING btree ("user_id");--> statement-breakpoint
CREATE INDEX "withdrawal_state" ON "withdrawal" USING btree ("state");--> statement-breakpoint
CREATE INDEX "region_user_list" ON "region_user" USING btree ("company_id","kind","create_time","id");--> statement-breakpoint
CREATE INDEX "region_user_rank" ON "region_user" USING btree ("company_id","kind","rank","create_time","id");--> statement-breakpoint
CREATE INDEX "region_user_words" ON "region_user" USING gin ((string_to_array(translate("words", 'ABCDEFGHIJKLMNOPQRSTUVWXYZ', 'abcdefghijklmnopqrstuvwxyz'), null) || string_to_array(regexp_replace(translate("words", 'ABCDEFGHIJKLMNOPQRSTUVWXYZ', 'abcdefghijklmnopqrstuvwxyz'), '(.)(.)', '\1\2 ', 'g'), ' ') || string_to_array(regexp_replace(substr(translate("words", 'ABCDEFGHIJKLMNOPQRSTUVWXYZ', 'abcdefghijklmnopqrstuvwxyz'), 2), '(.)(.)', '\1\2 ', 'g'), ' '))) WITH (fastupdate=false);--> statement-breakpoint
CREATE UNIQUE INDEX "region_user_phone" ON "region_user" USING btree ("phone","company_id") WHERE "region_user"."kind" <> 'store';--> statement-breakpoint
CREATE UNIQUE INDEX "library_color_name" ON "library_color" USING btree ("user_id","name");--> statement-breakpoint
CREATE UNIQUE INDEX "library_size_name" ON "library_size" USING btree ("user_id","kind","name");--> statement-breakpoint
CREATE INDEX "library_watermark_user" ON "library_watermark" USING btree ("user_id");--> statement-breakpoint
CREATE INDEX "spec_image_user" ON "spec_image" USING btree ("user_id","kind");--> statement-breakpoint
CREATE INDEX "point_move_user" ON "point_move" USING btree ("user_id","time");--> statement-breakpoint
CREATE UNIQUE INDEX "point_move_sign_in" ON "point_move" USING btree ("user_id","day") WHERE "point_move"."kind" = 'signIn';--> statement-breakpoint
CREATE INDEX "push_subscription_user" ON "push_subscription" USING btree ("user_id");--> statement-breakpoint
CREATE INDEX "push_subscription_endpoint" ON "push_subscription" USING btree ("endpoint");--> statement-breakpoint
CREATE INDEX "answered_request_time" ON "answered_request" USING btree ("time");--> statement-breakpoint
CREATE INDEX "upload_user" ON "upload" USING btree ("user_id","time");--> statement-breakpoint
CREATE INDEX "chat_member_list" ON "chat_member" USING btree ("user_id","last_time" DESC NULLS LAST);--> statement-breakpoint
CREATE INDEX "chat_member_unread" ON "chat_member" USING btree ("user_id") WHERE "chat_member"."last_place" > "chat_member"."read_place";--> statement-breakpoint
CREATE INDEX "chat_member_mass" ON "chat_member" USING btree ("user_id") WHERE "chat_member"."mass_time" is not null;--> statement-breakpoint
CREATE INDEX "mass_message_user" ON "mass_message" USING btree ("user_id","time");--> statement-breakpoint
CREATE UNIQUE INDEX "message_key" ON "message" USING btree ("chat_id","sender_id","key");--> statement-breakpoint
CREATE INDEX "team_owner" ON "team" USING btree ("owner_id");