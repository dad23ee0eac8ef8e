CREATE TABLE "wechat_identity" (
	"app_id" text NOT NULL,
	"open_id" text NOT NULL,
	"user_id" text NOT NULL,
	CONSTRAINT "wechat_identity_app_id_open_id_pk" PRIMARY KEY("app_id","open_id")
);
--> statement-breakpoint
ALTER TABLE "wechat_grant" ADD COLUMN "app_id" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "wechat_grant" ADD COLUMN "nick_name" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "wechat_grant" ADD COLUMN "avatar_url" text DEFAULT '' NOT NULL;--> statement-breakpoint
CREATE INDEX "wechat_identity_user" ON "wechat_identity" USING btree ("user_id");