/*
 * Binds the contract's draft requests to the functions on the database. Reads list drafts or give
 * one whole; writes store one, put it aside or delete it, none of them asking for a PIN.
 */
import {
  listEntryDrafts,
  putDraftAside,
  readEntryDraft,
  removeEntryDraft,
  saveEntryDraft,
} from '@zarvo/native-contract/books/entry-drafts/entry-drafts';
import { isRecordId } from '@zarvo/native-contract/identifier';
import { Refusal } from '@zarvo/service/refusal';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { type WriteRoute, writeRoute } from '../writing/write-route';
import { findDraft, listDrafts, putAside, storeDraft } from './drafts';

export const reads: Route<ReadContext>[] = [
  route(listEntryDrafts, ({ query, context }) => ({ data: listDrafts(context.database, query.document) })),
  route(readEntryDraft, ({ parameters, context }) => ({ data: findDraft(context.database, parameters.id) })),
];

/** Without a name for the request log, which tells of saved work only. */
export const writes: WriteRoute[] = [
  writeRoute(
    null,
    saveEntryDraft,
    { asksPin: false },
    ({ parameters: { id }, body, context: { database, now, actor } }) => {
      // The id comes with the request, and a first save inserts whatever id it gets, so its form
      // is checked before anything is stored.
      if (!isRecordId(id)) throw new Refusal(400, 'The id of this draft is not usable.');
      const typist = { name: actor.name || actor.email, device: actor.device, device_id: actor.deviceId };
      return { data: storeDraft(database, id, body, { now, typist }) };
    },
  ),
  writeRoute(null, putDraftAside, { asksPin: false }, ({ parameters, body, context }) => {
    // Gives no sign when the revision is out of date: the draft then stays as it is.
    putAside(context.database, parameters.id, body.revision);
  }),
  writeRoute(null, removeEntryDraft, { asksPin: false }, ({ parameters: { id }, context: { change } }) => {
    // Looks at no revision, so it also deletes what another window has typed since.
    change.deleteWhere('entry_drafts', { id });
  }),
];
