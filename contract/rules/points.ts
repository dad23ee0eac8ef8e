/** The records of points: goods for which they were exchanged, or the rest; with the codes of the wire. */
export const pointRecords = { exchanged: '1', won: '2' } as const
