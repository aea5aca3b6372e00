import { singleSpaced } from './format';

/** Groups, companies and technical names are kept and compared in capitals, single-spaced. */
export function normalizeStockName(text: string): string {
  return singleSpaced(text).toUpperCase();
}

/** Codes and packing labels are compared without blanks. */
export function compactCode(text: string): string {
  return text.replace(/\s+/g, '').toUpperCase();
}

/** An item as bills print it: UREA GOLD in 50KG is Urea Gold 50kg. */
export function titleCaseItemName(groupName: string, packingLabel: string): string {
  return singleSpaced(`${groupName} ${packingLabel}`)
    .toLowerCase()
    .replace(/(?<=^|\s)\S/g, first => first.toUpperCase());
}
