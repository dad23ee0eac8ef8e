-- What somebody owed of an agency fee is a debt like any other.
insert into balance (owner, kind, at, cents)
select owner, 'debt', at, cents from balance where kind = 'feeDebt'
on conflict (owner, kind, at) do update set cents = balance.cents + excluded.cents;
--> statement-breakpoint
delete from balance where kind = 'feeDebt';
--> statement-breakpoint
update entry set kind = 'debt' where kind = 'feeDebt';
