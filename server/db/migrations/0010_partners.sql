ALTER TABLE "order_item" DROP COLUMN "partner_price";
--> statement-breakpoint
-- What partners pay is typed, or follows from the shop's rate. Until now the second was written down, too.
create temporary table reckoned on commit drop as
select distinct product_id, greatest(round(priced.price * part), 1)::bigint as price
from (
  select product_id, unnest(array[tag_price, market_price, price]) as price from sku
  union select id, unnest(array[tag_price, market_price, price]) from product
) priced
  join product on product.id = product_id
  join partner_terms terms on terms.shop_id = product.owner_id
  cross join lateral unnest(array[
    1 - nullif(commission_rate_one, '')::numeric / 100, 1 - nullif(commission_rate_two, '')::numeric / 100,
    nullif(one_discount_b, '')::numeric / 10, nullif(two_discount_b, '')::numeric / 10
  ]) part
where priced.price > 0 and part is not null;
--> statement-breakpoint
update sku set partner_price = null from reckoned
where sku.product_id = reckoned.product_id and sku.partner_price = reckoned.price;
--> statement-breakpoint
update product set partner_price = null from reckoned
where product.id = reckoned.product_id and product.partner_price = reckoned.price;
--> statement-breakpoint
update product set typed_prices = typed_prices - 'partnerPrice' from reckoned
where product.id = reckoned.product_id and (typed_prices ->> 'partnerPrice')::numeric = reckoned.price;
--> statement-breakpoint
insert into notice (id, user_id, kind, title, message, create_time)
select (((extract(epoch from now()) * 1000)::bigint - 1735689600000 << 22) + row_number() over ())::text,
  owner_id, 'news', '请核对合伙人价',
  format('%s%s按填写的合伙人价结算，不随售价和佣金比例变化。如需按比例计算，请在商品编辑中清空合伙人价。',
    array_to_string(names[1:20], '、'), case when cardinality(names) > 20 then format('等%s件商品', cardinality(names)) end),
  now()
from (
  select owner_id, array_agg('“' || left(coalesce(nullif(name, ''), content), 30) || '”' order by product.id) as names
  from product join partner_terms terms on terms.shop_id = owner_id
  where deleted_time is null and source_product_id = ''
    and (terms.commission_rate_one <> '' or terms.commission_rate_two <> '')
    and exists (select from sku where sku.product_id = product.id and sku.partner_price > 0)
  group by owner_id
) kept;
