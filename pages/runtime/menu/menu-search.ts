import { DAY_STATUS_ENTRY, inKeyOrder, type MenuEntry, type MenuPad } from './menu-pad';

/** An entry as "Go to" finds it. */
export interface MenuSearchItem {
  /** The title with the keys in front that lead to it, such as "1B Receipts". */
  title: string;
  to: string;
  /** Another name by which the entry is found. */
  heading?: string | undefined;
  keywords: string;
}

/** The address of an entry with its choices. */
export function menuTarget({ to, search }: Pick<MenuEntry, 'to' | 'search'>): string {
  return search ? `${to}?${new URLSearchParams(search)}` : to;
}

export function buildMenuSearchIndex(pads: readonly MenuPad[]): MenuSearchItem[] {
  const items: MenuSearchItem[] = [
    { title: 'Main menu', to: '/', heading: 'Home', keywords: '' },
    {
      title: `${DAY_STATUS_ENTRY.key} ${DAY_STATUS_ENTRY.title}`,
      to: DAY_STATUS_ENTRY.to,
      keywords: 'cash bank balance outstanding bills today stock alerts expiry',
    },
  ];
  for (const pad of pads) {
    for (const entry of pad.entries) {
      const code = pad.key + entry.key;
      const { heading, also } = entry;
      const page = { to: menuTarget(entry), keywords: pad.title };
      items.push({ title: `${code} ${entry.title}`, heading, ...page });
      if (also) items.push({ title: `${code} ${entry.title} · ${also}`, ...page });
      for (const action of entry.actions ?? []) {
        const title = `${code}${action.key} ${entry.title}: ${action.title}`;
        items.push({ title, to: menuTarget(action), keywords: pad.title });
      }
    }
  }
  return [...new Map(items.map(item => [`${item.to} ${item.title}`, item])).values()];
}

/** The place of the pad that a screen's address belongs to; -1 without one. */
export function padForPath(pads: readonly MenuPad[], path: string): number {
  const covers = (start: string) => path === start || path.startsWith(`${start}/`);
  if (path.startsWith('/reports/')) {
    const place = pads.findIndex(pad =>
      pad.entries.some(entry => [entry, ...(entry.actions ?? [])].some(({ to }) => covers(to))),
    );
    if (place >= 0) return place;
  }
  const lengths = pads.map(({ sections }) =>
    Math.max(0, ...sections.filter(covers).map(section => section.length)),
  );
  const longest = Math.max(0, ...lengths);
  return longest ? lengths.indexOf(longest) : -1;
}

const MONEY_ENTRIES = 'BCDHINO';
const RULED_ENTRIES = 'BHN';

/** The menu for those who only keep accounts; nothing where the first pad is missing. */
export function paymentsReceiptsPad(pads: readonly MenuPad[]): MenuPad | undefined {
  const transactions = pads.find(pad => pad.key === '1');
  if (!transactions) return undefined;
  const money = transactions.entries
    .filter(({ key }) => MONEY_ENTRIES.includes(key))
    .map(entry => (RULED_ENTRIES.includes(entry.key) ? { ...entry, group: true } : entry));
  return {
    key: '1',
    title: 'Payments and Receipts',
    sections: [],
    entries: inKeyOrder([
      { key: 'A', title: '4 Col Day Book', to: '/reports/financial-reports/four-column-day-book' },
      ...money,
      { key: 'K', title: 'Cash Book', to: '/reports/financial-reports/cash-book', group: true },
      {
        key: 'Q',
        title: 'Chq. Issued Register',
        heading: 'Cheque Issued Register',
        to: '/transactions/accounting/issued-cheques',
        group: true,
      },
      { key: 'R', title: 'Bank Book', to: '/reports/financial-reports/bank-book' },
      { key: 'Y', title: 'All Vouchers', to: '/transactions/accounting/vouchers', group: true },
    ]),
  };
}
