ALTER TABLE "user_coupon" ADD COLUMN "paid" bigint DEFAULT 0 NOT NULL;--> statement-breakpoint
CREATE INDEX "user_coupon_paid" ON "user_coupon" USING btree ("shop_id") WHERE "user_coupon"."paid" > 0;--> statement-breakpoint
-- Only coupons for an expert's fee have long codes.
update user_coupon set paid = amount where length(code) > 10;
--> statement-breakpoint
update expert_terms set coupons = 0
from account where account.id = expert_terms.shop_id and account.shop_type = '2';
