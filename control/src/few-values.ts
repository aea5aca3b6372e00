import { tooMuch } from '@zarvo/service/http-server';

/** Photos and answers are long by a few texts; a document for the portal has some ten thousand values. */
const MOST_VALUES = 100_000;
const BEFORE_VALUES = [...',[{'].map(sign => sign.charCodeAt(0));

/**
 * Once they are read, many small values take a hundred times their length, so they are counted before. The few signs
 * that stand within texts may count as well.
 */
export function requireFewValues(json: Uint8Array): void {
  let values = 0;
  for (const sign of BEFORE_VALUES) {
    for (let at = json.indexOf(sign); at >= 0; at = json.indexOf(sign, at + 1)) {
      values += 1;
      if (values > MOST_VALUES) throw tooMuch();
    }
  }
}
