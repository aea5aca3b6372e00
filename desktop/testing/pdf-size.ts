const MILLIMETRES_PER_POINT = 25.4 / 72;

/** Width and height of a PDF's first page in millimetres. */
export function pdfSize(pdf: Buffer): number[] {
  const box = /\/MediaBox \[0 0 ([\d.]+) ([\d.]+)\]/.exec(pdf.toString('latin1'));
  return [box?.[1], box?.[2]].map(points => Math.round(Number(points) * MILLIMETRES_PER_POINT));
}
