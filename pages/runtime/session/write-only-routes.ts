/** Screens that only change the books; ":param" stands for any one segment. */
const WRITE_ONLY_ROUTES: readonly (readonly string[])[] = [
  'accounts/add',
  'accounts/:param/edit',
  'accounts/:param/addresses/new',
  'accounts/:param/addresses/:param',
  'transactions/accounting/new',
  'transactions/accounting/vouchers/:param/edit',
  'transactions/invoice-inward/new',
  'transactions/invoice-inward/photos',
  'transactions/invoice-outward/new',
  'transactions/invoice-outward/new-multi/:param',
  'transactions/notes/new',
  'transactions/other-purchases/new',
  'transactions/quick-bill',
  'transactions/quick-bill/setup',
  'transactions/invoices/:param/edit',
  'transactions/drafts',
  'stock/groups/new',
].map(route => route.split('/'));

export function isWriteOnlyRoute(pathname: string): boolean {
  const segments = pathname.split('/').filter(segment => segment !== '');
  return WRITE_ONLY_ROUTES.some(
    route =>
      route.length === segments.length &&
      route.every((segment, index) => segment === ':param' || segment === segments[index]),
  );
}

/** Whether the screen at this address could write at some time since it was opened. */
interface RouteWritability {
  path: string;
  writable: boolean;
}

export function nextRouteWritability(
  state: RouteWritability,
  pathname: string,
  readOnly: boolean,
): RouteWritability {
  const writable = !readOnly || (state.path === pathname && state.writable);
  return state.path === pathname && state.writable === writable ? state : { path: pathname, writable };
}

/**
 * Whether a notice takes the place of a screen that can't write. An entry that was begun while writing was allowed
 * stays when editing pauses: the notice would throw away what was typed.
 */
export function isRouteBlocked(state: RouteWritability, pathname: string, readOnly: boolean): boolean {
  return readOnly && isWriteOnlyRoute(pathname) && !(state.path === pathname && state.writable);
}
