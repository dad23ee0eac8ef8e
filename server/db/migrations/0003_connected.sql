CREATE TABLE "service_health" (
	"name" text PRIMARY KEY NOT NULL,
	"answered_time" timestamp (3) with time zone,
	"silent_since" timestamp (3) with time zone,
	"refusal" text DEFAULT '' NOT NULL,
	"refused_time" timestamp (3) with time zone
);
--> statement-breakpoint
ALTER TABLE "sms_code" ADD COLUMN "is_texted" boolean DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE "staff_member" ADD COLUMN "own_password" boolean DEFAULT false NOT NULL;