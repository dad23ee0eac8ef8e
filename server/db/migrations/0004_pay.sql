ALTER TABLE "warehouse_taken" DISABLE ROW LEVEL SECURITY;--> statement-breakpoint
DROP TABLE "warehouse_taken" CASCADE;--> statement-breakpoint
DROP INDEX "warehouse_stock_sku";--> statement-breakpoint
ALTER TABLE "bill_customer" DROP COLUMN "version";--> statement-breakpoint
ALTER TABLE "revenue_record" DROP COLUMN "version";--> statement-breakpoint
ALTER TABLE "sales_bill" DROP COLUMN "version";