CREATE TABLE "lent_token" (
	"name" text PRIMARY KEY NOT NULL,
	"value" text DEFAULT '' NOT NULL,
	"end_time" timestamp (3) with time zone NOT NULL,
	"asked_until" timestamp (3) with time zone NOT NULL
);
--> statement-breakpoint
DROP INDEX "allocation_running_publisher";--> statement-breakpoint
DROP INDEX "allocation_running_taker";--> statement-breakpoint
DROP INDEX "entry_agency_fee";