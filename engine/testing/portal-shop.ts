/*
 * Sets up a sample shop whose calls to the portal are answered in the same process by a test's own
 * `Portal`. A call goes from the books through `askPortal`, which may refuse, wait or lose it as
 * `network` says, and then to the portal's `answer`. Tests change the members of `network` between
 * calls and move the clock with `later`.
 */
import type { IrnDetails, SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { EwbDetails } from '@zarvo/native-contract/books/e-invoice/e-invoice';
import { NO_PORTAL_LOGIN, PORTAL_CALLS, type PortalCall } from '@zarvo/native-contract/control/gst-portal';
import { type BooksDatabase, run } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { AREAS } from '../src/areas';
import { OFFLINE, type Online } from '../src/outside/online';
import { openSample } from '../src/sample/open-sample';
import { answeringBooks } from './answering-books';
import { BillPage } from './bill-page';

export const MINUTE_MS = 60_000;
export const HOUR_MS = 60 * MINUTE_MS;

export const BY_ROAD: EwbDetails = {
  Irn: null,
  TransId: null,
  TransName: null,
  TransMode: '1',
  Distance: 0,
  TransDocNo: null,
  TransDocDt: null,
  VehNo: 'ap 16 tx 1234',
  VehType: 'R',
};

/** What the portal wants to know of the shop itself. */
export function completeCompany(database: BooksDatabase): void {
  // The update changes rows that exist already; it would not add a missing key.
  const details = { address_1: '5 Gandhi Road', pincode: '522201' };
  for (const [key, text] of Object.entries(details)) {
    run(database, 'UPDATE company_info SET value = ? WHERE key = ?', text, key);
  }
}

interface Portal {
  answer(asked: {
    method: string;
    path: string;
    query: URLSearchParams;
    body: Record<string, unknown>;
  }): unknown;
}

/** A shop whose first customer has a GSTIN, with a portal whose answers can get lost. */
export function openPortalShop<Kind extends Portal>(openPortal: (now: () => number) => Kind) {
  const now = new Date('2025-09-12T10:30:00+05:30');
  // The portal gets a function, not a time, so that it sees the clock move when `later` changes
  // this same `Date`.
  const portal = openPortal(() => now.getTime());
  const { database, masters, random } = openSample();
  completeCompany(database);
  const network = {
    /** Whether the line is cut: before the portal gets the call, or once it has done its work. */
    loses: (_: PortalCall): 'question' | 'answer' | false => false,
    hasLogin: true,
    // Awaited before the portal answers, so a test can put something here that happens while a
    // call is under way.
    duringCall: async () => {},
  };
  const online: Online = {
    ...OFFLINE,
    async askPortal(call, { query = {}, document = {} }) {
      if (!network.hasLogin) throw new Refusal(503, 'The e-invoice portal is not set up.', NO_PORTAL_LOGIN);
      const { method, path } = PORTAL_CALLS[call];
      const url = new URL(path, 'http://portal');
      for (const [name, text] of Object.entries(query)) url.searchParams.set(name, text);
      // Comes before `loses` is asked, so what happens during the call can still decide whether it
      // gets lost.
      await network.duringCall();
      const asked = { method, path: url.pathname.slice(1), query: url.searchParams, body: document };
      const lost = network.loses(call);
      // A lost question never reaches the portal, so nothing changes there. With a lost answer the
      // portal has done its work, yet the caller gets the same 502 and can't tell the two apart.
      const answer = lost === 'question' ? null : portal.answer(asked);
      if (lost) throw new Refusal(502, 'The e-invoice portal has not answered. Try again in a moment.');
      return answer as Awaited<ReturnType<Online['askPortal']>>;
    },
  };
  const books = answeringBooks(database, AREAS, now, online);
  const page = new BillPage(books, masters, random);
  const customer = masters.customers.find(({ gstin }) => gstin);
  if (!customer) throw new Error('No customer has a GSTIN.');
  // Puts the customer in front without taking it from its old place, so it is in the list twice
  // and a random pick can find it at either.
  masters.customers.unshift(customer);
  return {
    ...{ portal, network, database, masters, random, books, page, customer },
    later: (ms: number) => now.setTime(now.getTime() + ms),
    ask: (id: string, what: string, body?: object) => books.write('POST', `invoice/${id}/${what}`, body),
    // Gives an empty object for an invoice without IRN details, so a test can look at a member
    // without checking first.
    irn: async (id: string): Promise<IrnDetails> =>
      ((await books.read(`invoice/${id}`)) as SavedInvoice).irn_details ?? {},
  };
}
