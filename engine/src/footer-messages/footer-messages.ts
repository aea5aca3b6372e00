import type { FooterMessage } from '@zarvo/native-contract/books/footer-messages/footer-messages';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import type { Change } from '../writing/change';

const MESSAGES = `
  SELECT id, message, sort_order,
    (SELECT json_group_array(series) FROM footer_message_series WHERE message = line.id) AS series
  FROM footer_messages line ORDER BY sort_order, id`;

export function listFooterMessages(database: BooksDatabase): FooterMessage[] {
  const found = rows<FooterMessage & { series: string }>(database, MESSAGES);
  return found.map(line => ({ ...line, series: JSON.parse(line.series) as string[] }));
}

/** A line that other series print as well stays theirs. */
export function saveFooterMessages(
  change: Change,
  { series, messages }: { series: readonly string[]; messages: readonly string[] },
): void {
  const chosen = new Set(series);
  for (const line of listFooterMessages(change.database)) {
    const isReplaced = chosen.size ? line.series.some(id => chosen.has(id)) : !line.series.length;
    if (!isReplaced) continue;
    for (const id of chosen) change.deleteWhere('footer_message_series', { message: line.id, series: id });
    if (line.series.every(id => chosen.has(id))) change.delete('footer_messages', line.id);
  }
  for (const [index, message] of messages.entries()) {
    const line = change.insert('footer_messages', { message, sort_order: index + 1 });
    for (const id of chosen) change.insert('footer_message_series', { message: line, series: id });
  }
}
