-- What waits already counts from the update on. Bills that their seller has noted as paid have no clock, unless their buyer comes for the goods.
UPDATE "parcel" SET
  "refund_time" = now() + waits."days" * interval '1 day',
  "remind_time" = now() + (waits."days" - 12) * interval '1 day'
FROM (
  SELECT "id", CASE WHEN "delivery_method" = '3' OR ("side" = 'album' AND NOT "offline") THEN 15 ELSE 30 END AS "days"
  FROM "shop_order"
  WHERE "status" IN ('paid', 'shipped') AND ("side" = 'mall' OR "by_buyer" OR NOT "offline" OR "delivery_method" = '3')
) waits
WHERE waits."id" = "parcel"."order_id" AND "parcel"."state" = 'paid' AND "parcel"."refund_time" IS NULL;
