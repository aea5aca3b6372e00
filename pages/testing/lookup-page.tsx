import { counted } from '@zarvo/values/format';
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import '~/app/page.css';
import { indexOptions, type PickOption, rankOptions } from '~/kit/choose/fuzzy-search';
import { Lookup } from '~/kit/choose/lookup';
import { fieldInputClass } from '~/kit/fields/field';

// A lookup over a large shop's accounts, which notes how long each key took until its matches stood on screen.

declare global {
  interface Window {
    lookupBench: {
      readonly queries: readonly string[];
      /** For each key pressed, the time from the press to the end of the frame that shows its matches. */
      readonly keyTimesMs: readonly number[];
    };
  }
}

const NAMES = 'Sharma Gupta Ram Sita Krishna Lakshmi Anand Bharat Deepak Eastern Ganesh Hari Jain'.split(' ');
const KINDS = 'Traders Agencies Stores Medicos Enterprises Seeds Brothers'.split(' ');
const PLACES = 'Delhi Jaipur Indore Nagpur Pune Surat Kota Akola Bhopal Nashik Raipur'.split(' ');

interface Account extends PickOption {
  place: string;
}

const accounts = Array.from({ length: 10_000 }, (_, index): Account => {
  const place = PLACES[index % PLACES.length] ?? '';
  return {
    value: String(index),
    label: `${NAMES[index % NAMES.length]} ${KINDS[index % KINDS.length]} ${index}`,
    description: `A${index}`,
    keywords: `08ABCDE${1000 + index}F1Z5 ${place}`,
    place,
  };
});

const columns = [
  { key: 'name', title: 'Account', width: 'minmax(0, 1fr)', render: (account: Account) => account.label },
  { key: 'place', title: 'Place', width: '9rem', render: (account: Account) => account.place },
  { key: 'code', title: 'Code', width: '8rem', render: (account: Account) => account.description },
];

function Page() {
  const [party, setParty] = useState({ value: '', label: '' });
  return (
    <Lookup
      aria-label="Party"
      className={fieldInputClass}
      options={accounts}
      columns={columns}
      value={party.value}
      label={party.label}
      onSelect={setParty}
    />
  );
}

const QUERIES = ['sharma tra', 'a99', 'rtd', '08abcde4'];
const index = indexOptions(accounts);
/** What the list says under the matches of everything that is going to be typed. */
const counts = new Map(
  QUERIES.flatMap(query =>
    Array.from(query, (_, place) => {
      const typed = query.slice(0, place + 1);
      return [typed, counted(rankOptions(index, typed).length, 'entry')] as const;
    }),
  ),
);

const keyTimesMs: number[] = [];
window.lookupBench = { queries: QUERIES, keyTimesMs };

const frameEnd = new MessageChannel();
const awaitFrame = () => requestAnimationFrame(() => frameEnd.port2.postMessage(null));
let pressedAt = 0;
window.addEventListener(
  'keydown',
  event => {
    if (event.key.length !== 1) return;
    pressedAt = event.timeStamp;
    awaitFrame();
  },
  { capture: true },
);
// A message sent within a frame arrives once the frame has been drawn.
frameEnd.port1.onmessage = () => {
  const typed = document.querySelector('input')?.value ?? '';
  const shown = document.querySelector('[popover]')?.textContent ?? '';
  if (shown.includes(counts.get(typed) ?? '')) keyTimesMs.push(performance.now() - pressedAt);
  else awaitFrame();
};

const root = document.createElement('div');
document.body.append(root);
createRoot(root).render(<Page />);
