/** What somebody complains of, a seller or the service itself; with the codes of the wire. */
export const opinionKinds = { seller: '2', service: '3' } as const
