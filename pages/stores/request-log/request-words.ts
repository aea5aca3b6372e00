/** What the log's routes are to a user; all of them begin "/api/zarvo/". */
const ROUTE_LABELS: Readonly<Record<string, string>> = {
  'POST outward-invoice': 'New outward bill',
  'POST multi-invoice/{multi_key}': 'New multi-book bills',
  'POST inward-invoice': 'New inward bill',
  'PUT invoice/{invoice_id}': 'Edit bill',
  'DELETE invoice/{invoice_id}': 'Delete bill',
  'POST invoice/{invoice_id}/generate-irn': 'E-invoice a bill',
  'POST invoice/{invoice_id}/generate-ewb': 'E-way bill for a bill',
  'POST invoice/{invoice_id}/cancel-irn': 'Cancel an e-invoice',
  'POST invoice/{invoice_id}/cancel-ewb': 'Cancel an e-way bill',
  'POST invoice/{invoice_id}/settle-filed': 'Ask the portal about a bill',
  'POST bill-reads': 'Read a bill from photos',
  'POST bill-reads/outcome': 'Report a bill read from photos',
  'POST notes': 'New note',
  'PUT notes/{id}': 'Edit note',
  'POST other-purchases': 'New other purchase',
  'PUT other-purchases/{id}': 'Edit other purchase',
  'POST other-sales': 'New other sale',
  'PUT other-sales/{id}': 'Edit other sale',
  'POST accounting-vouchers': 'New voucher',
  'PUT accounting-vouchers/{id}': 'Edit voucher',
  'DELETE accounting-vouchers/{id}': 'Delete voucher',
  'POST quick-bill/print': 'Print a quick bill on the main device',
  'PUT quick-bill': 'Quick Bill setup',
  'POST stock-adjustments': 'New damage / break',
  'PUT stock-adjustments/{id}': 'Edit damage / break',
  'DELETE stock-adjustments/{id}': 'Delete damage / break',
  'POST inventory-movements': 'New goods in / out',
  'PUT inventory-movements/{id}': 'Edit goods in / out',
  'DELETE inventory-movements/{id}': 'Delete goods in / out',
  'POST accounts': 'New account',
  'PUT accounts/{id}': 'Edit account',
  'POST account-addresses': 'New account address',
  'PATCH account-addresses/{id}': 'Edit account address',
  'POST account-merge': 'A/c transfer (merge)',
  'PUT account-grouping': 'A/c grouping',
  'PUT stock/{id}': 'Edit item',
  'POST stock-groups': 'New group',
  'PUT stock-groups/{id}': 'Edit group',
  'DELETE stock-groups/{id}': 'Delete group',
  'POST items/{id}/merge': 'Merge item',
  'POST items/{id}/merge-preview': 'Preview item merge',
  'PUT items/{id}/opening-lots': 'Opening stock',
  'POST issued-cheques': 'Issue cheque',
  'PUT issued-cheques/{id}': 'Edit cheque',
  'POST issued-cheques/{id}/clear': 'Clear cheque',
  'POST issued-cheques/{id}/reopen': 'Reopen cheque',
  'POST issued-cheques/{id}/cancel': 'Cancel cheque',
  'PUT company-particulars': 'Company details',
  'POST onboarding/books': 'Set up the books (first steps)',
  'POST onboarding/finish': 'Finish the first steps',
  'PUT print-settings': 'Print settings',
  'PUT admin-lock': 'Set admin PIN',
  'DELETE admin-lock': 'Remove admin PIN',
  'POST admin-lock/unlock': 'Unlock with admin PIN',
  'POST admin-lock/lock': 'Lock again',
  'POST control/sign-in': 'Sign in to file e-invoices',
};

/** What one and many records of a table are called. A request's changes are told in the order of this list. */
const TABLE_WORDS: Readonly<Record<string, readonly [one: string, many: string]>> = {
  invoice_master: ['bill', 'bills'],
  journal_master: ['voucher', 'vouchers'],
  accounts_master: ['account', 'accounts'],
  stock_groups: ['group', 'groups'],
  stock: ['item', 'items'],
  issued_cheques: ['cheque', 'cheques'],
  stock_adjustments: ['damage / break', 'damages / breaks'],
  inventory_movements: ['goods in / out', 'goods in / out'],
  invoice_items: ['bill line', 'bill lines'],
  invoice_party_details: ['bill party', 'bill parties'],
  invoice_goods_allocations: ['goods allocation', 'goods allocations'],
  invoice_line_sequence: ['posting counter', 'posting counters'],
  irn_details: ['e-invoice', 'e-invoices'],
  altered_invoices: ['changed-bill copy', 'changed-bill copies'],
  journal_entry_items: ['voucher line', 'voucher lines'],
  ledger: ['ledger entry', 'ledger entries'],
  accounts_addresses: ['account address', 'account addresses'],
  stock_batches: ['batch', 'batches'],
  inventory_stock_allocations: ['godown allocation', 'godown allocations'],
  inventory_stock_transfers: ['godown transfer', 'godown transfers'],
  inventory_opening_lots: ['opening lot', 'opening lots'],
  document_series: ['bill series', 'bill series'],
  company_info: ['company setting', 'company settings'],
  entry_drafts: ['draft', 'drafts'],
  places: ['place', 'places'],
};

/**
 * The first eight tables, from bills to goods in / out, are the ones with a place of their own in
 * the order. Object keys that are not whole numbers keep the order they were written in, so moving
 * a line in the list above, or adding one among the first eight, changes which tables are told
 * first.
 */
const FIRST_TABLES = Object.keys(TABLE_WORDS).slice(0, 8);

/**
 * Gives undefined for a route that has no label, which lets actionText go on to the action's own
 * words.
 */
export function routeLabel(route: string): string | undefined {
  // Turns "POST /api/zarvo/outward-invoice" into "POST outward-invoice". The method stays part of
  // the key, since PUT and DELETE on the same bill mean different things. The lookup is exact, so
  // a route must arrive with its placeholders, such as {invoice_id}, and not with a real id.
  return ROUTE_LABELS[route.replace(' /api/zarvo/', ' ')];
}

export function tableWord(table: string, count: number): string {
  // A table without words of its own is called by its name with spaces, the same for one and many:
  // print_settings becomes "print settings". A new table therefore shows up readable before anyone
  // adds it to the list.
  const [one, many] = TABLE_WORDS[table] ?? Array(2).fill(table.replaceAll('_', ' '));
  // Zero takes the plural, like every count other than 1.
  return count === 1 ? one : many;
}

/**
 * The sort key for the changes of one kind within a request; lower is told first. A bill gets 0
 * and a voucher 1.
 */
export function tablePlace(table: string): number {
  const place = FIRST_TABLES.indexOf(table);
  // A table that isn't among the first eight would have -1 and sort before the bills; it gets 8
  // instead. All such tables tie, and as the sort is stable they stay in the order the request
  // gave: bill lines given before print settings are told before them.
  return place < 0 ? FIRST_TABLES.length : place;
}
