-- What else it takes to know what was typed on a bill follows once the tables are those of today.
update "sales_bill_line" set "typed" = coalesce("typed", true), "weight" = coalesce("weight", ''), "pieces" = coalesce("pieces", 1)
where "typed" is null or "weight" is null or "pieces" is null;--> statement-breakpoint
ALTER TABLE "sales_bill_line" ALTER COLUMN "typed" SET NOT NULL;--> statement-breakpoint
ALTER TABLE "sales_bill_line" ALTER COLUMN "weight" SET NOT NULL;--> statement-breakpoint
ALTER TABLE "sales_bill_line" ALTER COLUMN "pieces" SET NOT NULL;