CREATE TABLE "service_health" (
	"name" text PRIMARY KEY NOT NULL,
	"answered_time" timestamp (3) with time zone,
	"silent_since" timestamp (3) with time zone,
	"refusal" text DEFAULT '' NOT NULL,
	"refused_time" timestamp (3) with time zone
);
--> statement-breakpoint
ALTER TABLE "sms_code" ADD COLUMN "is_texted" boolean DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE "post" ADD COLUMN "may_know_bare" boolean DEFAULT true NOT NULL;--> statement-breakpoint
ALTER TABLE "staff_member" ADD COLUMN "own_password" boolean DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE "courier_trace" ADD COLUMN "stage" text DEFAULT 'played' NOT NULL;--> statement-breakpoint
ALTER TABLE "courier_trace" ADD COLUMN "phone" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "courier_trace" ADD COLUMN "tries" integer DEFAULT 0 NOT NULL;--> statement-breakpoint
CREATE INDEX "courier_trace_next" ON "courier_trace" USING btree ("next_time") WHERE "courier_trace"."next_time" is not null;