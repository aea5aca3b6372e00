import { getRegisterNames, type RegisterNames } from '@zarvo/native-contract/books/reports/lines/registers';
import { type AskedPeriod, askInParts } from '~/kit/report/ask-in-parts';
import type { ShownQuery } from '~/kit/report/report-answer';
import { booksQuery } from '~/runtime/books/call-books';
import type { AskingQuery } from '~/runtime/books/last-answer';

/** A long period's lines in parts, which name no product and no party, and beside them the names of all. */
export async function askNamedParts<Part>(
  period: AskedPeriod,
  ask: (part: AskedPeriod) => ShownQuery<{ data: Part }>,
  asking: AskingQuery | undefined,
): Promise<{ names: RegisterNames; parts: Part[] }> {
  const [names, parts] = await Promise.all([
    booksQuery(getRegisterNames, {}).queryFn(asking),
    askInParts(period, part => ask(part).queryFn(asking)),
  ]);
  return { names: names.data, parts: parts.map(({ data }) => data) };
}
