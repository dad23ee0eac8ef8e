ALTER TABLE "sms_code" ADD COLUMN "is_doubtful" boolean DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE "courier_trace" ADD COLUMN "rounds" integer DEFAULT 0 NOT NULL;--> statement-breakpoint
ALTER TABLE "payment" ADD COLUMN "at" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "wechat_notice" ADD COLUMN "lost_time" timestamp (3) with time zone;--> statement-breakpoint
ALTER TABLE "lent_token" ADD COLUMN "is_refused" boolean DEFAULT false NOT NULL;