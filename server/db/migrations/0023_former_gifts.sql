DROP TABLE "collected_coupon" CASCADE;--> statement-breakpoint
DROP TABLE "push_receipt" CASCADE;--> statement-breakpoint
DROP TABLE "blind_box_draw" CASCADE;