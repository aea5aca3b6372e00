/*
 * Flattens React content to a string by recursion: arrays are joined without separators, elements
 * yield their children, null and booleans yield nothing.
 */
import { isValidElement, type ReactNode } from 'react';

/** The plain text of rich content. */
export function nodeText(content: ReactNode): string {
  if (typeof content === 'string' || typeof content === 'number') return String(content);
  if (Array.isArray(content)) return content.map(nodeText).join('');
  return isValidElement<{ children?: ReactNode }>(content) ? nodeText(content.props.children) : '';
}
