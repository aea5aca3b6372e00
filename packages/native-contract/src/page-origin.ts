/** Where the pages run in the application's window; no server stands behind it. */
export const PAGE_ORIGIN = 'http://app.localhost';

/** Where they come from while the pages are being worked on. */
export const DEVELOPMENT_PAGE_ORIGIN = 'http://localhost:5199';
