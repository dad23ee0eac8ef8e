CREATE TABLE "taken_gift" (
	"gift_id" text NOT NULL,
	"user_id" text NOT NULL,
	"time" timestamp (3) with time zone NOT NULL,
	CONSTRAINT "taken_gift_gift_id_user_id_pk" PRIMARY KEY("gift_id","user_id")
);
--> statement-breakpoint
insert into taken_gift (gift_id, user_id, time)
select coupon_id, user_id, time from collected_coupon
union all select push_id, user_id, time from push_receipt
union all select shop_id, user_id, time from blind_box_draw;
