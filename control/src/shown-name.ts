import { oneLine } from '@zarvo/values/format';

// Names as the service's operator reads them: on one line, and short. Anybody may sign up, under any name.

/** A longer name would go on in what looks like the next line. */
const MOST_CHARACTERS = 30;

export function shownName(name: string): string {
  const characters = [...oneLine(name)];
  if (characters.length <= MOST_CHARACTERS) return characters.join('');
  return `${characters.slice(0, MOST_CHARACTERS - 1).join('')}…`;
}

export function shownCompany({ trade_name, place }: { trade_name: string; place: string }): string {
  return shownName(`${trade_name}, ${place}`);
}
