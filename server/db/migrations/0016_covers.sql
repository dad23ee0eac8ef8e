-- Covers of films on the mall are files like all others: whoever edits such a product names them again.
insert into upload (address, user_id, bytes, time)
select distinct on (cover) cover, owner_id, 0, now()
from product cross join jsonb_array_elements_text(images) cover
where cover like '/media/____-__/videoImg-%'
order by cover, id
on conflict do nothing;
