const dropped =
  /[^\u0020-\u007e\u0080-\u00be\u2000-\u201f\u2022\u2026\u20ac\u2e80-\ua4cf\uf900-\ufaff\ufe30-\ufe4f\uff00-\uffef\r\n]/g

/** Size names are printed on labels and tables; pictograms can't be. */
export const keptCharacters = (name: string) => name.replace(dropped, '')
