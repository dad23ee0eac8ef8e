DROP INDEX "staff_member_company";--> statement-breakpoint
ALTER TABLE "staff_member" DROP CONSTRAINT "staff_member_pkey";--> statement-breakpoint
ALTER TABLE "staff_member" ADD CONSTRAINT "staff_member_company_id_user_id_pk" PRIMARY KEY("company_id","user_id");--> statement-breakpoint
CREATE UNIQUE INDEX "staff_member_current" ON "staff_member" USING btree ("user_id") WHERE "staff_member"."state" <> 'left';--> statement-breakpoint
CREATE INDEX "staff_member_user" ON "staff_member" USING btree ("user_id");--> statement-breakpoint
ALTER TABLE "expert" ADD COLUMN "id" text;--> statement-breakpoint
UPDATE "expert" SET "id" = "user_id";--> statement-breakpoint
ALTER TABLE "expert" DROP CONSTRAINT "expert_pkey";--> statement-breakpoint
ALTER TABLE "expert" ADD PRIMARY KEY ("id");--> statement-breakpoint
ALTER TABLE "expert" ADD COLUMN "end_time" timestamp (3) with time zone;--> statement-breakpoint
CREATE UNIQUE INDEX "expert_current" ON "expert" USING btree ("user_id") WHERE "expert"."end_time" is null;--> statement-breakpoint
-- Whoever sold goods of their own since, or has gone, was a partner in name only; and so was anybody of a shop
-- without goods of its own.
UPDATE "partnership" SET "state" = 'ended' FROM "account" partner, "account" supplier
WHERE "partnership"."state" = 'granted' AND partner.id = "partnership"."partner_id" AND supplier.id = "partnership"."supplier_id"
  AND (partner.shop_type <> '2' OR partner.is_expert OR supplier.shop_type <> '1'
    OR partner.removal_time IS NOT NULL OR supplier.removal_time IS NOT NULL);
--> statement-breakpoint
-- What staff sell is their company's: buyers and visitors stand there under the name of who sold it.
UPDATE "customer" SET "shop_id" = m.company_id || ' staff ' || m.user_id FROM "staff_member" m
WHERE "customer"."shop_id" = m.user_id AND "customer"."side" = 'mall'
  AND "customer"."time" BETWEEN m.create_time AND coalesce(m.left_time, 'infinity');--> statement-breakpoint
UPDATE "visit" SET "shop_id" = m.company_id || ' staff ' || m.user_id FROM "staff_member" m
WHERE "visit"."shop_id" = m.user_id AND "visit"."side" = 'mall'
  AND "visit"."time" BETWEEN m.create_time AND coalesce(m.left_time, 'infinity');--> statement-breakpoint
WITH moved AS (
  SELECT m.user_id AS former, m.company_id || ' staff ' || m.user_id AS name, d.day,
    sum(d.mall_visits) AS visits, sum(d.mall_visitors) AS visitors, sum(d.customers) AS customers
  FROM "staff_member" m JOIN "shop_day" d ON d.shop_id = m.user_id
    AND d.day BETWEEN to_char(m.create_time AT TIME ZONE 'Asia/Shanghai', 'YYYY-MM-DD')
      AND coalesce(to_char(m.left_time AT TIME ZONE 'Asia/Shanghai', 'YYYY-MM-DD'), '9')
  GROUP BY 1, 2, 3
)
INSERT INTO "shop_day" ("shop_id", "day", "mall_visits", "mall_visitors", "customers")
SELECT side.shop, bucket.day, sum(side.sign * visits), sum(side.sign * visitors), sum(side.sign * customers)
FROM moved CROSS JOIN LATERAL (VALUES (name, 1), (former, -1)) side (shop, sign)
  CROSS JOIN LATERAL (VALUES (moved.day), ('')) bucket (day)
GROUP BY 1, 2;--> statement-breakpoint
-- Whoever has left a company hears no more of what they sold for it.
DELETE FROM "notice" USING "staff_member" m, "parcel" p
WHERE "notice"."user_id" = m.user_id AND m.state = 'left' AND "notice"."kind" = 'order'
  AND p.order_id = "notice"."order_id" AND p.staff_id = m.user_id AND p.supplier_id = m.company_id;
