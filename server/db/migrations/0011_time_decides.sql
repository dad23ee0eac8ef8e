DROP INDEX "parcel_travelling";--> statement-breakpoint
ALTER TABLE "courier_trace" ADD COLUMN "unseen" boolean DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE "parcel" ADD COLUMN "number_failed" boolean DEFAULT false NOT NULL;--> statement-breakpoint
CREATE INDEX "parcel_sent" ON "parcel" USING btree ("logistics_code","logistics_number") WHERE "parcel"."state" in ('unpaid', 'suspended', 'paid', 'shipped') and "parcel"."delivery_time" is not null;