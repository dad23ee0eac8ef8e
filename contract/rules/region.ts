/**
 * The names of a district as people write them, from the province down. Cities that are a province
 * and the bookkeeping names between a province and its own counties are left out.
 */
export function regionNames(province = '', city = '', district = '') {
  const shown = city === province || /^(省|自治区)?(直辖|县$)/.test(city) ? '' : city
  return [province, shown, district].filter(Boolean)
}
