ALTER TABLE "expert_wish" ADD COLUMN "invitation_reward" bigint;--> statement-breakpoint
ALTER TABLE "expert_wish" ADD COLUMN "coupons" integer;