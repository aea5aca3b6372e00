/** The application's icon: the page of its window shows it, and what starts Zarvo on Windows and macOS carries it. */
export const ICON = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 32 32"><rect width="32" height="32" rx="6" fill="#234a42"/><path d="M9 9h14L9 23h14" fill="none" stroke="#fff" stroke-width="4"/></svg>`;
