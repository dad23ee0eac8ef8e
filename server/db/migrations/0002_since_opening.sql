CREATE TABLE "group_removal" (
	"chat_id" text NOT NULL,
	"user_id" text NOT NULL,
	CONSTRAINT "group_removal_chat_id_user_id_pk" PRIMARY KEY("chat_id","user_id")
);
--> statement-breakpoint
ALTER TABLE "parcel" ADD COLUMN "refund_time" timestamp (3) with time zone;--> statement-breakpoint
ALTER TABLE "parcel" ADD COLUMN "remind_time" timestamp (3) with time zone;--> statement-breakpoint
ALTER TABLE "shop_order" ADD COLUMN "by_buyer" boolean DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE "shop_order" ADD COLUMN "change_time" timestamp (3) with time zone DEFAULT now() NOT NULL;--> statement-breakpoint
ALTER TABLE "answered_request" ADD COLUMN "operation" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "chat_member" ADD COLUMN "invite_key" text;--> statement-breakpoint
CREATE INDEX "group_removal_user" ON "group_removal" USING btree ("user_id");--> statement-breakpoint
CREATE INDEX "post_doubled" ON "post" USING btree ("id") WHERE source_user_id = owner_id;--> statement-breakpoint
CREATE INDEX "parcel_unsent" ON "parcel" USING btree ("refund_time") WHERE "parcel"."state" = 'paid' and "parcel"."refund_time" is not null;