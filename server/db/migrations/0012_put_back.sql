-- A size that is put back is the one that was there: carts, bills and places know it by its id.
create or replace function join_pieces(ids text[], counted boolean) returns void language plpgsql as $$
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
    order by sku.id
  loop
    -- Album and mall may get the same size at the same moment.
    perform from post where id = one.home for no key update;
    if one.twin_id is not null then
      select pieces_id into own from sku_pieces where sku_id = one.twin_id;
    else
      -- A name that this side has given up, while it goes on selling the pieces, stands for new ones.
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
      order by coalesce(called(sku) = one.name, false) desc, known.sku_id desc limit 1;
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
-- Orders of sizes that were taken off before there were pieces give them back to whoever bears their names now.
do $$
declare
  one record;
  own bigint;
begin
  for one in
    select distinct on (item.sku_id) item.sku_id, item.product_id, item.name, coalesce(post.id, item.product_id) as home
    from (
      select sku_id, source_product_id as product_id,
        json_build_array(color, size, case when pieces > 1 then '2' else '1' end)::text as name
      from order_item where not restocked
    ) item left join product on product.id = item.product_id
      left join post on post.id = product.copied_product_id and product.copied_product_id <> ''
    where not exists (select from sku where sku.id = item.sku_id)
      and not exists (select from sku_pieces known where known.sku_id = item.sku_id)
  loop
    select known.pieces_id into own
    from sku_pieces known left join sku on sku.id = known.sku_id
    where one.name = any(known.names)
      and known.product_id in (
        select one.home union all
        select product.id from product join post on post.id = product.copied_product_id
        where product.copied_product_id = one.home and product.copied_product_id <> ''
          and product.deleted_time is null)
    order by coalesce(called(sku) = one.name, false) desc, known.sku_id desc limit 1;
    if own is null then
      insert into pieces (stock) values (0) returning id into own;
    end if;
    insert into sku_pieces (sku_id, product_id, pieces_id, names)
    values (one.sku_id, one.product_id, own, array[one.name]);
  end loop;
end $$;
