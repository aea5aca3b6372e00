import { type QueryClient, queryOptions, useQuery } from '@tanstack/react-query';
import { getPrintFont, getPrintSettings } from '@zarvo/native-contract/books/print-settings/print-settings';
import { callBooks } from '~/runtime/books/call-books';
import type { PrintFont } from './fit-columns';

const SETTINGS_STALE_MS = 5 * 60_000;
const FONT_PATIENCE_MS = 3_000;

/** The fonts there are, and which prints bills, vouchers and reports. */
export const printSettingsQuery = queryOptions({
  queryKey: ['print-settings'],
  queryFn: asking => callBooks(getPrintSettings, { asking }),
  staleTime: SETTINGS_STALE_MS,
});

const printFontQuery = (id: string) =>
  queryOptions({
    queryKey: ['print-font', id],
    queryFn: () => loadPrintFont(id),
    // Some 50 KB: no change of the books asks for it again.
    staleTime: 'static',
    gcTime: Number.POSITIVE_INFINITY,
  });

/** The font of printed reports, or the one that is tried out; nothing until it is in the page. */
export function useReportPrintFont(fontId?: string): PrintFont | undefined {
  const { data: settings } = useQuery(printSettingsQuery);
  const font = settings?.fonts.find(({ id }) => id === (fontId ?? settings.reports));
  const { data: family } = useQuery({ ...printFontQuery(font?.id ?? ''), enabled: font !== undefined });
  return font && family ? { family, advance: font.advance } : undefined;
}

/** For a print asked for before the font is in the page: waits for it, but not for ever. */
export async function awaitPrintFont(client: QueryClient, fontId?: string): Promise<PrintFont | undefined> {
  let timer = 0;
  const late = new Promise<undefined>(resolve => {
    timer = window.setTimeout(resolve, FONT_PATIENCE_MS);
  });
  try {
    return await Promise.race([readPrintFont(client, fontId), late]);
  } catch {
    // Paper in the computer's own font is better than none.
    return undefined;
  } finally {
    clearTimeout(timer);
  }
}

async function readPrintFont(client: QueryClient, fontId?: string): Promise<PrintFont | undefined> {
  const settings = await client.fetchQuery(printSettingsQuery);
  const font = settings.fonts.find(({ id }) => id === (fontId ?? settings.reports));
  if (!font) return undefined;
  const family = await client.fetchQuery(printFontQuery(font.id));
  return { family, advance: font.advance };
}

async function loadPrintFont(id: string): Promise<string> {
  const { css, family } = await callBooks(getPrintFont, { parameters: { id } });
  if (!document.head.querySelector(`style[data-print-font="${CSS.escape(id)}"]`)) {
    const style = document.createElement('style');
    style.dataset.printFont = id;
    style.textContent = css;
    document.head.append(style);
  }
  await Promise.all([400, 700].map(weight => document.fonts.load(`${weight} 12px "${family}"`)));
  return family;
}
