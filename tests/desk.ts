/** The operator at the desk: opens its pages, and presses their buttons. */
export async function operatorAt(origin: string, password: string) {
  // redirect: 'manual' keeps fetch from following the answer, since the cookies are read from its
  // own headers.
  const send = (path: string, fields: Record<string, string>, headers = {}) =>
    fetch(`${origin}/desk/${path}`, {
      method: 'POST',
      body: new URLSearchParams(fields),
      headers: { Origin: origin, ...headers },
      redirect: 'manual',
    })
  const entered = await send('enter', { password })
  const Cookie = entered.headers.get('set-cookie')?.split(';')[0] ?? ''
  const show = async (page: string, headers = {}) =>
    (await fetch(`${origin}/desk/${page}`, { headers: { Cookie, ...headers } })).text()
  return {
    show,
    /** Answers what the desk says then. */
    async act(path: string, fields: Record<string, string>) {
      const done = await send(path, fields, { Cookie })
      // Of 'said=ok%21; Path=/' slice(5) and split leave ok%21, which decodes to ok!. Without such
      // a cookie the answer is an empty string.
      const said = done.headers.getSetCookie().find((one) => one.startsWith('said=')) ?? ''
      return decodeURIComponent(said.slice(5).split(';')[0]!)
    },
  }
}
