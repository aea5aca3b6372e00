/** The lists that the form of a product chooses from, by the address that answers them. */
export const PRODUCT_LISTS: Record<string, unknown> = {
  '/api/zarvo/packings': {
    data: ['100ML', '1LTR', '5LTR'].map(label => ({ id: label, label, quantity: 1, unit: 'l', items: 0 })),
  },
  '/api/zarvo/gst-rates': { data: [5, 12, 18] },
  // New books have more categories than the shop's bills sell.
  '/apis/categories': [
    { id: 'c1', name: 'PESTICIDES' },
    { id: 'c2', name: 'SEEDS' },
  ],
  '/api/zarvo/document-books': { data: { books: [{ invoice_type: 'SIN', item_categories: ['c1'] }] } },
  '/api/zarvo/item-companies': { data: [{ id: 'a', name: 'ACME AGRO', groups: 2 }] },
  '/api/zarvo/technical-names': { data: [] },
};
