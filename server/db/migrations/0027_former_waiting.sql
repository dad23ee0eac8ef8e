-- Goods that their buyer comes for were to be paid back as unsent, and only the seller knew. Now they count as fetched: from the update on, so that both hear of it in time.
update parcel set refund_time = now() + interval '15 days', remind_time = now() + interval '3 days'
from shop_order
where shop_order.id = order_id and delivery_method = '3' and parcel.state = 'paid' and delivery_time is null;
--> statement-breakpoint
-- A wish that nobody has answered yet, and that came late or after a no, takes no money by silence.
update after_sale as wish set silence = 'refuses'
from parcel
where parcel.id = parcel_id and wish.state = 'applied' and receiving_time is not null and (
  wish.create_time > receiving_time + interval '15 days' or exists (
    select from after_sale as former
    where former.item_id = wish.item_id and former.state = 'rejected' and former.create_time >= receiving_time));
