CREATE TABLE "lent_token" (
	"name" text PRIMARY KEY NOT NULL,
	"value" text DEFAULT '' NOT NULL,
	"end_time" timestamp (3) with time zone NOT NULL,
	"asked_until" timestamp (3) with time zone NOT NULL
);
