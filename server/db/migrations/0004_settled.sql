CREATE TABLE "recipient" (
	"shop_id" text NOT NULL,
	"buyer_id" text NOT NULL,
	"name" text NOT NULL,
	"phone" text NOT NULL,
	CONSTRAINT "recipient_shop_id_buyer_id_pk" PRIMARY KEY("shop_id","buyer_id")
);
--> statement-breakpoint
ALTER TABLE "shop_order" ADD COLUMN "sellers_told" boolean DEFAULT false NOT NULL;--> statement-breakpoint
CREATE INDEX "recipient_buyer" ON "recipient" USING btree ("buyer_id");--> statement-breakpoint
CREATE INDEX "payment_for" ON "payment" USING btree ("ref_id");--> statement-breakpoint
update shop_order set sellers_told = true where offline and side = 'mall';
--> statement-breakpoint
insert into recipient (shop_id, buyer_id, name, phone)
select distinct on (parcel.supplier_id, shop_order.buyer_id)
  parcel.supplier_id, shop_order.buyer_id, shop_order.receiving_name, shop_order.receiving_phone
from shop_order join parcel on parcel.order_id = shop_order.id
where shop_order.buyer_id <> '' and parcel.delivery_time is not null
order by parcel.supplier_id, shop_order.buyer_id, shop_order.receiving_phone = '', shop_order.create_time desc;
