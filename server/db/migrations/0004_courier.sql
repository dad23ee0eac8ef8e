ALTER TABLE "courier_trace" ADD COLUMN "stage" text DEFAULT 'played' NOT NULL;--> statement-breakpoint
ALTER TABLE "courier_trace" ADD COLUMN "phone" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "courier_trace" ADD COLUMN "tries" integer DEFAULT 0 NOT NULL;--> statement-breakpoint
CREATE INDEX "courier_trace_next" ON "courier_trace" USING btree ("next_time") WHERE "courier_trace"."next_time" is not null;