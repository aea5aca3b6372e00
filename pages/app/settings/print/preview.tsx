/*
 * Shows a sample print in a given font, filling the height left on the screen. The stock sample is
 * drawn by a component of the application; the other samples are fetched as whole pages and shown
 * in an iframe. Query caches those pages by sample and font, and a failed fetch ends as an alert
 * in place of the page.
 */
import { queryOptions, useQuery } from '@tanstack/react-query';
import { withQuery } from '@zarvo/native-contract/request-address';
import { useRef } from 'react';
import { useFillHeight } from '~/kit/grid/fill-height';
import { useReportPrintFont } from '~/kit/report/print/print-font';
import { PrintedStockSample } from '~/reports/stock/printed-sample';
import { apiUrl } from '~/runtime/books/api-base';
import { ApiError, apiErrorFrom, errorMessage } from '~/runtime/books/api-error';
import { activeSession } from '~/runtime/session/active-session';
import type { PreviewSample } from './model';
import styles from './screen.module.css';

/**
 * Going back to a sample and font seen within the last minute shows the cached page without asking
 * again.
 */
const PREVIEW_STALE_MS = 60_000;
/** The room between the preview and the keys below it. */
const BELOW_REM = 0.5;

const printPreviewQuery = (sample: string, font: string) =>
  queryOptions({
    queryKey: ['print-preview', sample, font],
    queryFn: () => fetchPreview(sample, font),
    staleTime: PREVIEW_STALE_MS,
  });

/** A sample document of the books in a font that isn't chosen yet. */
export function PrintPreview({ sample, font }: { sample: PreviewSample; font: string }) {
  const frame = useRef<HTMLDivElement>(null);
  const height = useFillHeight(frame, BELOW_REM);
  return (
    <div ref={frame} className={styles.preview} style={{ height }}>
      {sample.id === 'stock' ? (
        <StockSample font={font} />
      ) : (
        <EngineSample sample={sample.id} label={sample.label} font={font} />
      )}
    </div>
  );
}

/**
 * A component of its own, because a hook can't be called in just one branch of PrintPreview.
 */
function StockSample({ font }: { font: string }) {
  return <PrintedStockSample font={useReportPrintFont(font)} />;
}

/**
 * The sandbox lets the page run its scripts but gives it an opaque origin, so they can't reach
 * into this document.
 */
function EngineSample({ sample, label, font }: { sample: string; label: string; font: string }) {
  const { data: page, error } = useQuery(printPreviewQuery(sample, font));
  if (error) return <p role="alert">{errorMessage(error)}</p>;
  if (page === undefined) return <p>Loading the preview…</p>;
  return <iframe title={`Preview: ${label}`} sandbox="allow-scripts" srcDoc={page} />;
}

/** Reads a sample as a page. The client of the books reads only records. */
async function fetchPreview(sample: string, font: string): Promise<string> {
  const address = withQuery(apiUrl(`/api/zarvo/print-settings/preview/${encodeURIComponent(sample)}`), {
    font,
  });
  const answer = await fetch(address, { headers: activeSession()?.headers ?? {} });
  if (answer.ok) return answer.text();
  // A refusal that explains itself is passed on as it is. Otherwise the status has to do: a 502
  // reads "Unable to load the preview (502)."
  const refusal = await apiErrorFrom(answer);
  if (!refusal.unexplained) throw refusal;
  throw new ApiError(answer.status, `Unable to load the preview (${answer.status}).`);
}
