ALTER TABLE "shop_order" ADD COLUMN "sellers_told" boolean DEFAULT false NOT NULL;--> statement-breakpoint
update shop_order set sellers_told = true where offline and side = 'mall';
