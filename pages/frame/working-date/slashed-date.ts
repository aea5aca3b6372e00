/** DD/MM/YYYY, as the header writes dates. */
export function slashedDate(date: string): string {
  return date.split('-').reverse().join('/');
}
