import type { DatedTables } from '@zarvo/native-contract/dated-tables';
import { hostBridge } from '../host/bridges';
import { refreshOutdated } from './query-cache';

/** What this page saves by itself is asked for anew at once, and has come after this time. */
const SETTLES_AFTER_MS = 200;

/** Asks anew for what was read of the books whenever somebody changes them; the answer is a function that ends this. */
export function followChangesElsewhere(): () => void {
  let heard: DatedTables = { at: 0, tables: [] };
  let timer: ReturnType<typeof setTimeout> | undefined;
  const pass = () => {
    timer = undefined;
    refreshOutdated(heard);
    heard = { at: 0, tables: [] };
  };
  const stopHearing = hostBridge()?.onBooksChanged?.(({ at, tables }) => {
    heard = { at: Math.max(at, heard.at), tables: [...heard.tables, ...tables] };
    timer ??= setTimeout(pass, SETTLES_AFTER_MS);
  });
  return () => {
    clearTimeout(timer);
    stopHearing?.();
  };
}
