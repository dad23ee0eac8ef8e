ALTER TABLE "post" DROP COLUMN "saved_draft_id";--> statement-breakpoint
ALTER TABLE "product" DROP COLUMN "saved_draft_id";--> statement-breakpoint
ALTER TABLE "sku" DROP COLUMN "typed_stock";