import { BACKUP_PAGE_BYTES } from '@zarvo/native-contract/backup-record';
import * as accounts from '@zarvo/native-contract/control/accounts';
import * as authority from '@zarvo/native-contract/control/authority';
import * as backups from '@zarvo/native-contract/control/backups';
import * as devices from '@zarvo/native-contract/control/devices';
import * as stores from '@zarvo/native-contract/control/stores';
import * as wallet from '@zarvo/native-contract/control/wallet';
import { bytesAnswer, type HttpRequest } from '@zarvo/service/http-message';
import { Refusal } from '@zarvo/service/refusal';
import { Reply, type Route, route } from '@zarvo/service/routes';
import { requireDevice, requireManager, requireManagingDevice, requireMember, requireSignIn } from './access';
import { accountByPassword } from './accounts';
import { listBackups, readBackup, readBackupPageList, registerBackup, requireLedger } from './backups';
import type { Control } from './control';
import { labelDevice, registerDevice, removeDevice } from './devices';
import { cancelHandoff, freezeHandoff, startHandoff } from './handoffs';
import { findMissingPages, keepPages, readPages, requireFewPages } from './pages';
import { acceptHandoff, activatePrimary, enrollStore, recoverPrimary, renewLease } from './primary';
import { signUp } from './sign-up';
import { authorityOf, listStores, readStore } from './stores';
import { beginSignIn, issueToken } from './tokens';
import { listWalletUsage, readWallet } from './wallet';

type Handler = Route<Control>;

const accountRoutes: Handler[] = [
  route(accounts.signUp, ({ body, request, context }) => signUp(context, signUpKey(request), body)),
  route(accounts.signInWithPassword, async ({ body, context }) =>
    beginSignIn(context, await accountByPassword(context, body.identity, body.password)),
  ),
  route(accounts.renewSignIn, ({ request, context }) => issueToken(context, requireSignIn(context, request))),
  route(stores.listStores, ({ request, context }) => ({
    items: listStores(context, requireSignIn(context, request)),
  })),
];

const deviceRoutes: Handler[] = [
  route(devices.registerDevice, ({ parameters: { store }, body, request, context }) => {
    const { signIn } = requireMember(context, request, store);
    return registerDevice(context, store, body.label, signIn);
  }),
  route(devices.labelDevice, ({ parameters: { store, device }, body, request, context }) => {
    requireManager(context, request, store);
    return labelDevice(context, store, device, body.label);
  }),
  route(devices.removeDevice, ({ parameters: { store, device }, request, context }) => {
    const { signIn } = requireManager(context, request, store);
    removeDevice(context, store, device, signIn);
  }),
];

const authorityRoutes: Handler[] = [
  route(authority.readAuthority, ({ parameters: { store }, request, context }) => {
    requireMember(context, request, store);
    return authorityOf(context, readStore(context, store));
  }),
  route(authority.renewLease, ({ parameters: { store }, body, request, context }) =>
    renewLease(context, store, requireDevice(context, request, store), body.epoch),
  ),
  route(authority.activatePrimary, ({ parameters: { store }, body, request, context }) => {
    const device = requireNamedDevice(context, request, store, body.device_id);
    return activatePrimary(context, store, device, body.ack_backups);
  }),
  route(authority.recoverPrimary, ({ parameters: { store }, body, request, context }) => {
    const device = requireNamedDevice(context, request, store, body.device_id);
    return recoverPrimary(context, store, device, body.ack_backups);
  }),
  route(authority.startHandoff, ({ parameters: { store }, body, request, context }) => {
    requireManager(context, request, store);
    return startHandoff(context, store, body.target_device_id, body.epoch);
  }),
  route(authority.freezeHandoff, ({ parameters: { store }, body, request, context }) =>
    freezeHandoff(context, store, requireDevice(context, request, store), body.handoff_id, body.epoch),
  ),
  route(authority.acceptHandoff, ({ parameters: { store }, body, request, context }) => {
    const device = requireManagingDevice(context, request, store);
    return acceptHandoff(context, store, device, body.handoff_id, body.ack_backups);
  }),
  route(authority.cancelHandoff, ({ parameters: { store }, body, request, context }) => {
    requireManager(context, request, store);
    return cancelHandoff(context, store, body.handoff_id);
  }),
  route(authority.enrollStore, ({ parameters: { store }, body, request, context }) => {
    requireManager(context, request, store);
    return enrollStore(context, store, body.ack_backups);
  }),
];

const backupRoutes: Handler[] = [
  route(backups.readBackup, ({ parameters: { store, backup }, query, request, context }) => {
    requireDevice(context, request, store);
    return readBackup(context, store, query.ledger_id, backup);
  }),
  route(backups.listBackups, ({ parameters: { store, ledger }, query, request, context }) => {
    requireMember(context, request, store);
    return listBackups(context, store, ledger, query);
  }),
  route(backups.registerBackup, ({ parameters: { store, ledger }, query, request, context }) => {
    const device = requireDevice(context, request, store);
    return registerBackup(context, { store, ledger, device }, query, request.body);
  }),
  route(backups.readPageList, ({ parameters: { store, backup }, request, context }) => {
    requireDevice(context, request, store);
    return new Reply(bytesAnswer(readBackupPageList(context, store, backup)));
  }),
  route(backups.findMissingPages, ({ parameters: { store, ledger }, request, context }) => {
    requireDeviceAtYear(context, request, store, ledger);
    return new Reply(bytesAnswer(findMissingPages(context, store, request.body)));
  }),
  route(backups.sendPages, ({ parameters: { store, ledger }, request, context }) => {
    requireDeviceAtYear(context, request, store, ledger);
    requireFewPages(request.body.length / BACKUP_PAGE_BYTES);
    keepPages(context, store, request.body);
  }),
  route(backups.readPages, ({ parameters: { store, ledger }, request, context }) => {
    requireDeviceAtYear(context, request, store, ledger);
    return new Reply(bytesAnswer(readPages(context, store, request.body)));
  }),
];

const walletRoutes: Handler[] = [
  route(wallet.readWallet, ({ parameters: { store }, request, context }) => {
    const { signIn } = requireMember(context, request, store);
    return readWallet(context, store, signIn.account);
  }),
  route(wallet.listWalletUsage, ({ parameters: { store }, request, context }) => {
    const { signIn } = requireMember(context, request, store);
    return { items: listWalletUsage(context, store, signIn.account) };
  }),
];

export const controlRoutes: Handler[] = [
  ...accountRoutes,
  ...deviceRoutes,
  ...authorityRoutes,
  ...backupRoutes,
  ...walletRoutes,
];

function signUpKey(request: HttpRequest): string {
  const key = request.headers['idempotency-key'] ?? '';
  if (/^[\x21-\x7e]{8,200}$/.test(key)) return key;
  throw new Refusal(400, 'A sign-up needs an Idempotency-Key of 8 to 200 characters.');
}

function requireNamedDevice(control: Control, request: HttpRequest, store: string, named: string): string {
  const device = requireManagingDevice(control, request, store);
  if (device !== named) throw new Refusal(409, 'Only the device itself can become the main device.');
  return device;
}

function requireDeviceAtYear(control: Control, request: HttpRequest, store: string, ledger: string): void {
  requireDevice(control, request, store);
  requireLedger(control, store, ledger);
}
