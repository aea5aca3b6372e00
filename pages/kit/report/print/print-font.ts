import { queryOptions, useQuery } from '@tanstack/react-query';
import { getPrintFont, getPrintSettings } from '@zarvo/native-contract/books/print-settings/print-settings';
import { callBooks } from '~/runtime/books/call-books';
import type { PrintFont } from './fit-columns';

const SETTINGS_STALE_MS = 5 * 60_000;

const printSettingsQuery = queryOptions({
  queryKey: ['print-settings'],
  queryFn: () => callBooks(getPrintSettings),
  staleTime: SETTINGS_STALE_MS,
});

/** The font of printed reports, or the one that is tried out; nothing until it is in the page. */
export function useReportPrintFont(fontId?: string): PrintFont | undefined {
  const { data: settings } = useQuery(printSettingsQuery);
  const font = settings?.fonts.find(({ id }) => id === (fontId ?? settings.reports));
  const { data: family } = useQuery({
    queryKey: ['print-font', font?.id],
    queryFn: () => loadPrintFont(font?.id ?? ''),
    enabled: font !== undefined,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: Number.POSITIVE_INFINITY,
  });
  return font && family ? { family, advance: font.advance } : undefined;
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
