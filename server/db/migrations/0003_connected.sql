CREATE TABLE "service_health" (
	"name" text PRIMARY KEY NOT NULL,
	"answered_time" timestamp (3) with time zone,
	"silent_since" timestamp (3) with time zone,
	"refusal" text DEFAULT '' NOT NULL,
	"refused_time" timestamp (3) with time zone
);
