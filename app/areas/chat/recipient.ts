/** Somebody who is to get a message that goes to many. */
export interface Recipient {
  userId: string
  head: string
  name: string
}
