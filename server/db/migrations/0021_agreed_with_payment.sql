ALTER TABLE "payment" ADD COLUMN "agreed" jsonb;--> statement-breakpoint
-- Payments that were begun, or came and couldn't be placed, count as they were meant.
update payment set agreed = jsonb_build_object('supplierId', wish.supplier_id, 'orderId', wish.order_id)
from goods_money_top_up as wish
where wish.id = ref_id and purpose = 'goodsMoney' and (payment.state <> 'paid' or unplaced);
--> statement-breakpoint
update payment set agreed = jsonb_build_object('shopId', wish.shop_id, 'staffId', wish.staff_id,
  'price', wish.price, 'bonus', wish.bonus)
from recharge as wish
where wish.id = ref_id and purpose = 'recharge' and (payment.state <> 'paid' or unplaced);
--> statement-breakpoint
update payment set agreed = jsonb_build_object('shopId', wish.shop_id, 'inviterId', wish.inviter_id,
  'name', wish.name, 'phone', wish.phone, 'address', wish.address,
  'invitationReward', coalesce(wish.invitation_reward, terms.invitation_reward, 0),
  'coupons', coalesce(wish.coupons, terms.coupons, 0))
from expert_wish as wish left join expert_terms as terms on terms.shop_id = wish.shop_id
where wish.id = ref_id and purpose = 'expertFee' and (payment.state <> 'paid' or unplaced);
--> statement-breakpoint
update payment set agreed = jsonb_build_object('supplierId', wish.supplier_id, 'payType', wish.pay_type,
  'name', wish.name, 'phone', wish.phone, 'wechat', wish.wechat, 'address', wish.address,
  'message', wish.message, 'price', wish.price, 'agencyFee', wish.agency_fee, 'single', wish.single,
  'inviterId', wish.inviter_id, 'reward', wish.reward)
from partnership as wish
where wish.id = ref_id and purpose = 'partnerFee' and (payment.state <> 'paid' or unplaced);
--> statement-breakpoint
delete from partnership where state = 'unpaid';
--> statement-breakpoint
delete from recharge where paid_time is null;
--> statement-breakpoint
update recharge set create_time = paid_time;
--> statement-breakpoint
DROP TABLE "expert_wish" CASCADE;--> statement-breakpoint
DROP TABLE "goods_money_top_up" CASCADE;--> statement-breakpoint
DROP INDEX "recharge_shop";--> statement-breakpoint
CREATE INDEX "recharge_shop" ON "recharge" USING btree ("shop_id","member_id");--> statement-breakpoint
ALTER TABLE "recharge" DROP COLUMN "paid_time";
