/*
 * Connects the HTTP endpoints of the relay to the YearRelay of one store and ledger. Requests from
 * other devices go in through answerThroughMainDevice and wait there, while the main device
 * fetches them as jobs and posts its answers back. Both sides meet only in the relay's memory,
 * which also carries news of changes and of closing.
 */
import * as relay from '@zarvo/native-contract/control/relay';
import { emptyAnswer } from '@zarvo/service/http-message';
import { Refusal } from '@zarvo/service/refusal';
import { Reply } from '@zarvo/service/routes';
import { requireDevice, requireMember, requireSender } from '../accounts/access';
import { requirePrimary } from '../accounts/primary';
import { type ControlRoute, openTo } from '../control-route';
import { readStore } from '../stores';
import { answerThroughMainDevice, findYearRelay, refusing } from './live-request';

export const relayRoutes: ControlRoute[] = [
  ...relay.liveRequests.map(endpoint => {
    const live = openTo(
      requireSender,
      endpoint,
      async ({ caller, parameters, request, context }) =>
        new Reply(await answerThroughMainDevice(context, caller, parameters, request)),
    );
    // Covers refusals raised before the job is sent. One that already names a save fate keeps it,
    // so the 'unknown' set further in isn't overwritten.
    const answer: typeof live.answer = (...call) => refusing('not-saved', () => live.answer(...call));
    return { ...live, answer };
  }),
  openTo(requireMember, relay.readLiveRequest, ({ parameters, context }) => {
    const { epoch } = readStore(context, parameters.store);
    return findYearRelay(context, parameters).stateOf(parameters.request, epoch);
  }),
  openTo(requireDevice, relay.takeRelayJob, async ({ caller, parameters, query, context }) => {
    // Must come before take, which checks no device itself: it ends the open poll and counts the
    // caller as the main device.
    requirePrimary(readStore(context, parameters.store), caller, query.epoch);
    const job = await findYearRelay(context, parameters).take(query, context.hungUp);
    return job ?? new Reply(emptyAnswer());
  }),
  openTo(requireDevice, relay.answerRelayJob, ({ caller, parameters, query, body, context }) => {
    requirePrimary(readStore(context, parameters.store), caller, query.epoch);
    // A late answer is still taken for lostMs after the sender gave up: with 60 s for the engine,
    // until 80 s after the job was handed out.
    if (findYearRelay(context, parameters).answer(parameters.job, body)) return;
    throw new Refusal(404, 'Nobody waits for this answer any more.');
  }),
  openTo(requireDevice, relay.tellChanges, ({ caller, parameters, query, body, context }) => {
    requirePrimary(readStore(context, parameters.store), caller, query.epoch);
    findYearRelay(context, parameters).hear(body);
  }),
  openTo(requireDevice, relay.tellClosing, ({ caller, parameters, query, context }) => {
    const store = readStore(context, parameters.store);
    requirePrimary(store, caller, query.epoch);
    // Every year is closed, also one without a relay so far: a single year that still counts as
    // served would make Relay.hasClosed false.
    for (const { ledger_id } of store.ledgers) context.relay.year(store.id, ledger_id).close();
  }),
  openTo(requireMember, relay.awaitChangesElsewhere, async ({ parameters, query, context }) => {
    const { changes } = findYearRelay(context, parameters);
    const news = await changes.next(query.since, context.relay.waits.changesMs, context.hungUp);
    return news ?? new Reply(emptyAnswer());
  }),
];
