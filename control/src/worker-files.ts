// Threads of the service start from files of their own. The build puts these beside the bundle that this file is in.

export const JOURNAL_WORKER = new URL('./journal-worker.mjs', import.meta.url);
export const PAGES_WORKER = new URL('./pages-worker.mjs', import.meta.url);
export const ROOM_WORKER = new URL('./room-worker.mjs', import.meta.url);
