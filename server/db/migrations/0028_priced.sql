ALTER TABLE "parcel" ADD COLUMN "priced" bigint;
--> statement-breakpoint
update parcel set priced = goods where new_price is not null;
