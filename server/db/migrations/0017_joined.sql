drop trigger sku_known on sku;
--> statement-breakpoint
drop trigger sku_counted on sku;
--> statement-breakpoint
drop function know_pieces(), count_pieces(), join_pieces(text[], boolean);
--> statement-breakpoint
ALTER TABLE "sku" DROP COLUMN "twin_id";
