/** An item as bills print it: UREA GOLD in 50KG is Urea Gold 50kg. */
export function titleCaseItemName(groupName: string, packingLabel: string): string {
  return `${groupName} ${packingLabel}`
    .trim()
    .replace(/\s+/g, ' ')
    .toLowerCase()
    .replace(/(?<=^|\s)\S/g, first => first.toUpperCase());
}
