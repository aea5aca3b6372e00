import { getRegisterNames, type RegisterNames } from '@zarvo/native-contract/books/reports/lines/registers';
import { type AskedPeriod, askInParts } from '~/kit/report/ask-in-parts';
import type { ShownQuery } from '~/kit/report/report-answer';
import { booksQuery } from '~/runtime/books/call-books';
import type { AskingQuery } from '~/runtime/books/last-answer';

/** Asks for an answer that names no product and no party, and for the names of all beside it. */
export async function askNamed<Answer>(
  ask: () => Promise<Answer>,
  asking: AskingQuery | undefined,
): Promise<{ names: RegisterNames; answer: Answer }> {
  const [names, answer] = await Promise.all([booksQuery(getRegisterNames, {}).queryFn(asking), ask()]);
  return { names: names.data, answer };
}

/** As `askNamed`, for a long period whose lines come in parts. */
export async function askNamedParts<Part>(
  period: AskedPeriod,
  ask: (part: AskedPeriod) => ShownQuery<{ data: Part }>,
  asking: AskingQuery | undefined,
): Promise<{ names: RegisterNames; parts: Part[] }> {
  const askParts = () => askInParts(period, part => ask(part).queryFn(asking));
  const { names, answer } = await askNamed(askParts, asking);
  return { names, parts: answer.map(({ data }) => data) };
}
