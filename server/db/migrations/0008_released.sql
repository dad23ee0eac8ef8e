CREATE TABLE "store_release" (
	"company_id" text NOT NULL,
	"user_id" text NOT NULL,
	"create_time" timestamp (3) with time zone NOT NULL,
	CONSTRAINT "store_release_company_id_user_id_pk" PRIMARY KEY("company_id","user_id")
);
--> statement-breakpoint
CREATE INDEX "store_release_user" ON "store_release" USING btree ("user_id");--> statement-breakpoint
insert into store_release (company_id, user_id, create_time)
select store.company_id, store.user_id, store.create_time
from lower_store as store join account on account.id = store.user_id
where account.company_id <> store.company_id;
--> statement-breakpoint
-- Nothing can be bought with coupons of shops that have gone.
update user_coupon set end_time = now()
where end_time > now() and shop_id in (select id from account where phone like 'erased %');
