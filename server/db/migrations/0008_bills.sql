ALTER TABLE "revenue_record" ADD COLUMN "came_with" text DEFAULT '' NOT NULL;--> statement-breakpoint
ALTER TABLE "sales_bill" ADD COLUMN "typed_freight" text;--> statement-breakpoint
ALTER TABLE "sales_bill" ADD COLUMN "terms" jsonb;--> statement-breakpoint
ALTER TABLE "sales_bill_line" ADD COLUMN "typed" boolean;--> statement-breakpoint
ALTER TABLE "sales_bill_line" ADD COLUMN "weight" text;--> statement-breakpoint
ALTER TABLE "sales_bill_line" ADD COLUMN "pieces" integer;