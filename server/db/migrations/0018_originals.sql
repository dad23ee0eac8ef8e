ALTER TABLE "post" DROP COLUMN "may_know_bare";
