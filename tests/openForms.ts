/*
 * Sends requests to the API the way one person's phone would, and keeps what the server says that
 * phone has seen. Each call of the inner function makes its own memory of sights and lost request
 * ids, and both go out in the Seen header of every later request. An ordinary answer updates the
 * sights, while a request made in vain adds its id to the lost ones.
 */
import type { Operation } from '@contract/operation'
import type { ApiResponse } from '@contract/reply'
import { signedHeaders, type Person } from './people'

/**
 * One counter for everybody in this process, so default ids don't collide: form-1, form-2 and so
 * on.
 */
let wishes = 0

/** Screens of somebody's phone: what one has read goes back with what it saves. */
export const screensAt =
  (origin: string, operations: Map<string, { operation: Operation }>) => (who: Person) => {
    const sights: Record<string, string> = {}
    const lost: string[] = []
    async function send(
      path: string,
      fields: object,
      json = false,
      requestId = `form-${++wishes}`,
    ) {
      const { verb } = operations.get(path)!.operation
      const query = new URLSearchParams(fields as Record<string, string>)
      // With the sight 5 at address a and the lost id form-3 this gives "a 5,form-3".
      const seen = [...Object.entries(sights).map((one) => one.join(' ')), ...lost].join()
      const headers = { ...signedHeaders(who.user.token), Seen: seen }
      const asked = verb === 'get' ? `?${query}` : ''
      const body = json
        ? JSON.stringify({ ...fields, requestId })
        : new URLSearchParams({ ...Object.fromEntries(query), requestId })
      const response = await fetch(`${origin}/api/${path}${asked}`, {
        headers: json ? { ...headers, 'Content-Type': 'application/json' } : headers,
        ...(verb !== 'get' && { method: 'POST', body }),
      })
      // Without the header both stay undefined, and ask then leaves its sights alone.
      const [address, sight] = response.headers.get('Seen')?.split(' ') ?? []
      return { reply: (await response.json()) as ApiResponse<any>, address, sight, requestId }
    }
    return {
      async ask(path: string, fields: object, json = false): Promise<ApiResponse<any>> {
        const { reply, address, sight } = await send(path, fields, json)
        if (address && sight) sights[address] = sight
        return reply
      },
      /** The server does it, and its answer doesn't come. */
      async askInVain(path: string, fields: object) {
        const { requestId } = await send(path, fields)
        lost.push(requestId)
        return requestId
      },
      // Repeats a request under an id already used; sights and lost ids stay as they were.
      again: async (path: string, fields: object, requestId: string) =>
        (await send(path, fields, false, requestId)).reply,
    }
  }
