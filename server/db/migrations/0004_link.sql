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
