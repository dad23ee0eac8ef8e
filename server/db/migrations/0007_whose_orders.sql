-- Unpaid orders of albums from before it was noted who made them. A buyer's has an account and one of its
-- addresses. So has a bill, where its seller had sent them something before, or copied an order: those
-- that can be one stay as they are, and all where no buyer's order tells since when it is noted. The seven
-- days to settle begin now.
update shop_order as purchase
set by_buyer = true, change_time = now()
where side = 'album' and not by_buyer and status in ('unpaid', 'suspended')
  and buyer_id <> '' and receiving_id <> ''
  and create_time < coalesce((select min(create_time) from shop_order where by_buyer), '-infinity')
  and not exists (
    select from parcel
    where order_id = purchase.id and (delivery_time is not null or offline and freight_fixed)
  )
  and not (
    offline and exists (
      select from shop_order as before join parcel on parcel.order_id = before.id
      where before.buyer_id = purchase.buyer_id and parcel.supplier_id = purchase.seller_id
        and parcel.delivery_time < purchase.create_time
    )
  );
