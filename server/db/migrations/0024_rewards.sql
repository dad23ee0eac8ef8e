CREATE INDEX "entry_settled" ON "entry" USING btree ("owner","at") WHERE "entry"."kind" <> 'wallet' and "entry"."category" in (31, 102);--> statement-breakpoint
update entry set category = 31 where kind = 'goodsMoney' and title = '推荐合伙人奖励';
