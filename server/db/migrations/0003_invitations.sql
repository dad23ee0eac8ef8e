CREATE TABLE "group_removal" (
	"chat_id" text NOT NULL,
	"user_id" text NOT NULL,
	CONSTRAINT "group_removal_chat_id_user_id_pk" PRIMARY KEY("chat_id","user_id")
);
--> statement-breakpoint
ALTER TABLE "chat_member" ADD COLUMN "invite_key" text;--> statement-breakpoint
CREATE INDEX "group_removal_user" ON "group_removal" USING btree ("user_id");