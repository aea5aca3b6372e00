import encodeQR from 'qr';
import { html } from './markup';
import type { Block } from './text-grid';

/** The white that readers need around it, in modules. */
const BORDER = 4;

/** A code so many lines high and wide; more `correction` bears more dirt, and needs more room. */
export function qrBlock(text: string, lines: number, correction: 'low' | 'medium'): Block {
  const rows = encodeQR(text, 'raw', { ecc: correction, border: BORDER });
  const size = rows.length;
  return {
    lines,
    markup: html`<div class="code"><svg viewBox="0 0 ${size} ${size}" style="height:${lines}lh" shape-rendering="crispEdges"><path d="${outline(rows)}"/></svg></div>`,
  };
}

/** One shape for each run of dark modules: single ones would show seams between them. */
function outline(rows: readonly boolean[][]): string {
  return rows
    .flatMap((row, y) => {
      const text = row.map(isDark => (isDark ? '1' : '0')).join('');
      return [...text.matchAll(/1+/g)].map(run => `M${run.index} ${y}h${run[0].length}v1h-${run[0].length}z`);
    })
    .join('');
}
