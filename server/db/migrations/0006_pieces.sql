CREATE TABLE "pieces" (
	"id" bigint PRIMARY KEY GENERATED ALWAYS AS IDENTITY (sequence name "pieces_id_seq" INCREMENT BY 1 MINVALUE 1 MAXVALUE 9223372036854775807 START WITH 1 CACHE 1),
	"stock" integer NOT NULL
);
--> statement-breakpoint
CREATE TABLE "sku_pieces" (
	"sku_id" text PRIMARY KEY NOT NULL,
	"product_id" text NOT NULL,
	"pieces_id" bigint NOT NULL,
	"names" text[] NOT NULL
);
--> statement-breakpoint
CREATE INDEX "sku_pieces_product" ON "sku_pieces" USING btree ("product_id");
--> statement-breakpoint
CREATE INDEX "sku_pieces_sides" ON "sku_pieces" USING btree ("pieces_id");
--> statement-breakpoint
create function called(sku) returns text language sql stable as
$$ select json_build_array($1.color, $1.size, $1.size_type)::text $$;
--> statement-breakpoint
-- Says for new sizes which pieces they sell. Those that were `counted` by themselves until now keep the
-- smaller count. A size that is put back is the one that was there: carts, bills and places know it by its id.
create function join_pieces(ids text[], counted boolean) returns void language plpgsql as $$
declare
  one record;
  own bigint;
  there integer;
  former text;
begin
  -- The last name is the one that a size bears, or bore at the end.
  update sku_pieces set names = array_remove(names, called(sku)) || called(sku) from sku
  where sku.id = sku_id and sku.id = any(ids) and called(sku) <> names[cardinality(names)];
  for one in
    select sku.id, sku.product_id, sku.stock, called(sku) as name, twin.id as twin_id,
      coalesce(post.id, sku.product_id) as home
    from sku left join product on product.id = sku.product_id
      left join post on post.id = product.copied_product_id and product.copied_product_id <> ''
      left join sku twin on twin.id = sku.twin_id and twin.twin_id = sku.id
    where sku.id = any(ids) and not exists (select from sku_pieces where sku_id = sku.id)
    -- What the album calls so now comes before what was once called so.
    order by exists (select from sku same where same.product_id = post.id
      and (same.color, same.size, same.size_type) = (sku.color, sku.size, sku.size_type)) desc, sku.id
  loop
    -- Album and mall may get the same size at the same moment.
    perform from post where id = one.home for no key update;
    if one.twin_id is not null then
      select pieces_id into own from sku_pieces where sku_id = one.twin_id;
    else
      -- A name that this side has given up, while it goes on selling the pieces, stands for new ones. Where sizes
      -- have changed names with each other, the one that this side doesn't sell comes back.
      select known.pieces_id into own
      from sku_pieces known left join sku on sku.id = known.sku_id
      where one.name = any(known.names)
        and known.product_id in (
          select one.home union all
          select product.id from product join post on post.id = product.copied_product_id
          where product.copied_product_id = one.home and product.copied_product_id <> ''
            and product.deleted_time is null)
        and not exists (
          select from sku_pieces here join sku on sku.id = here.sku_id
          where here.pieces_id = known.pieces_id and here.product_id = one.product_id
            and (counted or one.name = any(here.names)))
      order by
        coalesce(called(sku) = one.name, false) and not exists (
          select from sku_pieces here join sku on sku.id = here.sku_id
          where here.pieces_id = known.pieces_id and here.product_id = one.product_id) desc,
        known.product_id = one.product_id and known.names[cardinality(known.names)] = one.name desc,
        coalesce(called(sku) = one.name, false) desc, known.sku_id desc
      limit 1;
    end if;
    if own is null then
      insert into pieces (stock) values (one.stock) returning id, stock into own, there;
    else
      update pieces set stock = case when counted then least(stock, one.stock) else stock end
      where id = own returning stock into there;
    end if;
    select gone.sku_id into former from sku_pieces gone
    where gone.product_id = one.product_id and gone.pieces_id = own
      and not exists (select from sku where sku.id = gone.sku_id)
    order by gone.names[cardinality(gone.names)] = one.name desc, gone.sku_id desc limit 1;
    if former is null then
      insert into sku_pieces (sku_id, product_id, pieces_id, names)
      values (one.id, one.product_id, own, array[one.name]);
    else
      update sku_pieces set names = array_remove(names, one.name) || one.name where sku_id = former;
      update sku set id = former where id = one.id;
      -- Meanwhile nobody noted from which place pieces were sold.
      delete from warehouse_stock where sku_id = former
        and there < (select sum(placed.stock) from warehouse_stock placed where placed.sku_id = former);
    end if;
    update sku set stock = there where id in (one.id, former) and stock <> there;
  end loop;
end $$;
--> statement-breakpoint
create function show_pieces() returns trigger language plpgsql as $$
begin
  update sku set stock = counted.stock from counted join sku_pieces on pieces_id = counted.id
  where sku.id = sku_id and sku.stock <> counted.stock;
  return null;
end $$;
--> statement-breakpoint
create trigger pieces_shown after update on pieces referencing new table as counted
for each statement execute function show_pieces();
--> statement-breakpoint
-- Beside this version the one before may still sell for a while: it knows nothing but sizes.
create function count_pieces() returns trigger language plpgsql as $$
begin
  update pieces set stock = pieces.stock + new.stock - old.stock from sku_pieces
  where sku_id = new.id and pieces.id = pieces_id and pieces.stock <> new.stock;
  return null;
end $$;
--> statement-breakpoint
create trigger sku_counted after update of stock on sku
for each row when (old.stock <> new.stock and pg_trigger_depth() = 0) execute function count_pieces();
--> statement-breakpoint
create function know_pieces() returns trigger language plpgsql as $$
begin
  if not exists (select from sku_pieces where sku_id = new.id and called(new) = any(names)) then
    -- A size that it gives to many products at once comes without a count.
    perform join_pieces(array[new.id], exists (select from sku where id = new.id and stock <> 0));
  end if;
  return null;
end $$;
--> statement-breakpoint
create constraint trigger sku_known after insert or update of color, size, size_type on sku
deferrable initially deferred for each row execute function know_pieces();
--> statement-breakpoint
-- Who was dismissed has left the company's goods to it.
with parted as (
  update product set copied_product_id = '' from post
  where post.id = product.copied_product_id and product.copied_product_id <> ''
    and post.owner_id <> product.owner_id and not exists (
      select from account where account.id = post.owner_id
        and account.company_id = product.owner_id and account.sys_level = '88')
  returning product.id
)
update sku set twin_id = null from sku own join parted on parted.id = own.product_id
where sku.id in (own.id, own.twin_id);
--> statement-breakpoint
create temp table listed as
select product.id, post.id as post_id, product.owner_id, post.name, post.content
from product join post on post.id = product.copied_product_id where product.copied_product_id <> '';
--> statement-breakpoint
-- All sizes with their counts until now. Most sell for themselves, or are joined in pairs already; only what album
-- and mall call the same has to be looked at. What was deleted is `gone`: nobody has counted it since.
create temp table counted as
select sku.id, sku.product_id, sku.stock, called(sku) as name, sku.color, sku.size,
  twin.id is not null or count(*) over (
    partition by coalesce(listed.post_id, sku.product_id), called(sku)) = 1 as plain,
  coalesce(product.deleted_time, post.deleted_time) is not null as gone,
  dense_rank() over (order by least(sku.id, coalesce(twin.id, sku.id))) as pieces_id
from sku left join sku twin on twin.id = sku.twin_id and twin.twin_id = sku.id
  left join product on product.id = sku.product_id
  left join post on post.id = sku.product_id
  left join listed on listed.id = sku.product_id;
--> statement-breakpoint
insert into pieces (id, stock) overriding system value
select pieces_id, coalesce(min(stock) filter (where not gone), min(stock))
from counted where plain group by pieces_id;
--> statement-breakpoint
insert into sku_pieces (sku_id, product_id, pieces_id, names)
select id, product_id, pieces_id, array[name] from counted where plain;
--> statement-breakpoint
select setval(pg_get_serial_sequence('pieces', 'id'), coalesce(max(pieces_id), 0) + 1, false) from counted;
--> statement-breakpoint
update sku set stock = pieces.stock from sku_pieces join pieces on pieces.id = pieces_id
where sku.id = sku_id and sku.stock <> pieces.stock;
--> statement-breakpoint
select join_pieces(array_agg(id), true) from counted where not plain and not gone;
--> statement-breakpoint
select join_pieces(array_agg(id), false) from counted where not plain and gone;
--> statement-breakpoint
-- Where the two sides of a shop had counted differently, the seller counts again.
insert into notice (id, user_id, kind, title, message, create_time)
select (((extract(epoch from now()) * 1000)::bigint - 1735689600000 << 22) + row_number() over ())::text,
  owner_id, 'news', '请盘点库存',
  format('“%s”在相册和商城的库存不一致，现在按较少的出售，请盘点后修改：%s', left(goods, 50), sizes), now()
from (
  select listed.id, owner_id, coalesce(nullif(listed.name, ''), listed.content) as goods,
    string_agg(format('%s %s 相册%s件、商城%s件', in_album.color, in_album.size, in_album.stock, on_mall.stock),
      '；' order by in_album.id) as sizes
  from listed join counted on_mall on on_mall.product_id = listed.id
    join sku_pieces mall_pieces on mall_pieces.sku_id = on_mall.id
    join counted in_album on in_album.product_id = listed.post_id
    join sku_pieces album_pieces on album_pieces.sku_id = in_album.id
  where album_pieces.pieces_id = mall_pieces.pieces_id and in_album.stock <> on_mall.stock
    and not in_album.gone and not on_mall.gone
  group by 1, 2, 3
) parted;
--> statement-breakpoint
drop table listed, counted;
--> statement-breakpoint
-- Orders of sizes that were taken off before there were pieces give them back to the other side of the shop, which
-- still knows them as its twins, or to whoever bears their names now.
do $$
declare
  one record;
  own bigint;
begin
  for one in
    select distinct on (item.sku_id) item.sku_id, item.product_id, item.name, coalesce(post.id, item.product_id) as home,
      twin.pieces_id as twins
    from (
      select sku_id, source_product_id as product_id,
        json_build_array(color, size, case when pieces > 1 then '2' else '1' end)::text as name
      from order_item where not restocked
    ) item left join product on product.id = item.product_id
      left join post on post.id = product.copied_product_id and product.copied_product_id <> ''
      left join (select twin_id, pieces_id from sku join sku_pieces on sku_id = sku.id) twin on twin.twin_id = item.sku_id
    where not exists (select from sku where sku.id = item.sku_id)
      and not exists (select from sku_pieces known where known.sku_id = item.sku_id)
  loop
    own := one.twins;
    if own is null then
      select known.pieces_id into own
      from sku_pieces known left join sku on sku.id = known.sku_id
      where one.name = any(known.names)
        and known.product_id in (
          select one.home union all
          select product.id from product join post on post.id = product.copied_product_id
          where product.copied_product_id = one.home and product.copied_product_id <> ''
            and product.deleted_time is null)
      order by coalesce(called(sku) = one.name, false) desc, known.sku_id desc limit 1;
    end if;
    if own is null then
      insert into pieces (stock) values (0) returning id into own;
    end if;
    insert into sku_pieces (sku_id, product_id, pieces_id, names)
    values (one.sku_id, one.product_id, own, array[one.name]);
  end loop;
end $$;
