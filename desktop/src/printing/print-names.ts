const MAX_LENGTH = 80;

/** The name that a PDF is proposed under. The vowel signs of Indian scripts belong to their letters. */
export function pdfName(title: unknown): string {
  const text = typeof title === 'string' ? title : '';
  const name = text
    .replace(/[^\p{L}\p{M}\p{N}\s_-]/gu, '')
    .trim()
    .slice(0, MAX_LENGTH);
  return `${name || 'Zarvo report'}.pdf`;
}
