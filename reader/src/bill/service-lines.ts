import type { ReadItem } from './read-page';
import type { SettledTaxes } from './settle-taxes';

interface SortedLines {
  goods: { item: ReadItem; rate: number | null }[];
  charges: SettledTaxes['charges'];
}

/** How the codes of services begin. */
const SERVICE = /^99\d{2}/;

/** E-invoices have freight among the goods, with a code of its own: it's a charge all the same. */
export function sortServices(
  items: ReadItem[],
  { rates, charges }: SettledTaxes,
  includesTax: boolean,
): SortedLines {
  const lines = items.map((item, index) => ({ item, rate: rates[index] ?? null }));
  const services = lines.flatMap(line => {
    const { item, rate } = line;
    const isService = !includesTax && rate !== null && SERVICE.test(item.texts.hsn) && item.state !== 'open';
    const kind = rate ? ('ADDG' as const) : ('ADD' as const);
    const charge = { label: item.texts.description, kind, amount: item.figures.amount, gst_rate: rate ?? 0 };
    return isService ? [{ line, charge }] : [];
  });
  return {
    goods: lines.filter(line => !services.some(service => service.line === line)),
    charges: [...services.map(({ charge }) => charge), ...charges],
  };
}
