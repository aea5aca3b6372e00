import * as accounts from '@zarvo/native-contract/control/accounts';
import * as authority from '@zarvo/native-contract/control/authority';
import * as backups from '@zarvo/native-contract/control/backups';
import { readBillPhotos } from '@zarvo/native-contract/control/bill-reads';
import * as devices from '@zarvo/native-contract/control/devices';
import { askGstPortal } from '@zarvo/native-contract/control/gst-portal';
import * as stores from '@zarvo/native-contract/control/stores';
import * as wallet from '@zarvo/native-contract/control/wallet';
import { bytesAnswer, type HttpRequest } from '@zarvo/service/http-message';
import { Refusal } from '@zarvo/service/refusal';
import { Reply } from '@zarvo/service/routes';
import {
  deviceSecret,
  requireDevice,
  requireManager,
  requireManagingDevice,
  requireMember,
  requireSignIn,
} from './accounts/access';
import { accountByPassword } from './accounts/accounts';
import { callerNetwork } from './accounts/caller-network';
import { labelDevice, registerDevice, removeDevice, renewDevice } from './accounts/devices';
import { cancelHandoff, freezeHandoff, startHandoff } from './accounts/handoffs';
import { acceptHandoff, activatePrimary, enrollStore, recoverPrimary, renewLease } from './accounts/primary';
import { beginSignIn, issueToken } from './accounts/tokens';
import { listWalletUsage, readWallet } from './accounts/wallet';
import { listBackups, listPages, readBackup, registerBackup, requireLedger } from './backups/backups';
import { findMissingPages, keepPages, readPages } from './backups/pages';
import { readBill } from './bill-reader/bill-reads';
import { signUp } from './companies/sign-up';
import { correctGstin } from './companies/store-gstin';
import { anybody, type ControlRoute, openTo } from './control-route';
import { askPortal } from './gst-portal/gst-portal';
import { relayRoutes } from './relay/routes';
import { inSteps } from './steps';
import { authorityOf, listStores, readStore } from './stores';

const accountRoutes: ControlRoute[] = [
  openTo(anybody, accounts.signUp, ({ body, request, context }) =>
    signUp(context, { key: signUpKey(request), network: callerNetwork(request), wanted: body }),
  ),
  openTo(anybody, accounts.signInWithPassword, async ({ body, request, context }) => {
    const { identity: email, password } = body;
    const network = callerNetwork(request);
    return beginSignIn(context, await accountByPassword(context, { email, password, network }));
  }),
  openTo(requireSignIn, accounts.renewSignIn, ({ caller, context }) => issueToken(context, caller)),
  openTo(requireSignIn, stores.listStores, ({ caller, context }) => ({ items: listStores(context, caller) })),
];

const gstinRoutes: ControlRoute[] = [
  openTo(requireDevice, stores.readStoreGstin, ({ parameters: { store }, context }) => ({
    gstin: readStore(context, store).gstin,
  })),
  openTo(requireDevice, stores.correctStoreGstin, ({ parameters: { store }, body, context }) =>
    correctGstin(context, store, body.gstin),
  ),
];

const deviceRoutes: ControlRoute[] = [
  openTo(requireMember, devices.registerDevice, ({ caller, parameters: { store }, body, context }) =>
    registerDevice(context, store, body.label, caller.signIn),
  ),
  openTo(requireManager, devices.renewDevice, ({ caller, parameters: { store, device }, context }) =>
    renewDevice(context, store, device, caller.signIn),
  ),
  openTo(requireManager, devices.labelDevice, ({ parameters: { store, device }, body, context }) =>
    labelDevice(context, store, device, body.label),
  ),
  openTo(requireManager, devices.removeDevice, ({ caller, parameters: { store, device }, context }) =>
    removeDevice(context, store, device, caller.signIn),
  ),
];

const authorityRoutes: ControlRoute[] = [
  openTo(requireMember, authority.readAuthority, ({ parameters: { store }, context }) =>
    authorityOf(context, readStore(context, store)),
  ),
  openTo(requireDevice, authority.renewLease, ({ caller, parameters: { store }, body, context }) =>
    renewLease(context, store, caller, body.epoch),
  ),
  openTo(
    requireManagingDevice,
    authority.activatePrimary,
    ({ caller, parameters: { store }, body, context }) => {
      requireItself(caller, body.device_id);
      return activatePrimary(context, store, caller, body.ack_backups);
    },
  ),
  openTo(
    requireManagingDevice,
    authority.recoverPrimary,
    ({ caller, parameters: { store }, body, context }) => {
      requireItself(caller, body.device_id);
      return recoverPrimary(context, store, caller, body.ack_backups);
    },
  ),
  openTo(requireManager, authority.startHandoff, ({ parameters: { store }, body, context }) =>
    startHandoff(context, store, body.target_device_id, body.epoch),
  ),
  openTo(requireDevice, authority.freezeHandoff, ({ caller, parameters: { store }, body, context }) =>
    freezeHandoff(context, store, caller, body.handoff_id, body.epoch),
  ),
  openTo(requireManagingDevice, authority.acceptHandoff, ({ caller, parameters: { store }, body, context }) =>
    acceptHandoff(context, store, caller, body.handoff_id, body.ack_backups),
  ),
  openTo(requireManager, authority.cancelHandoff, ({ parameters: { store }, body, context }) =>
    cancelHandoff(context, store, body.handoff_id),
  ),
  openTo(requireManager, authority.enrollStore, ({ parameters: { store }, body, context }) =>
    enrollStore(context, store, body.ack_backups),
  ),
];

/** The first thing that a device asks for with a new backup. */
const requireBackupTurn: typeof requireDevice = (control, request, store) => {
  const device = requireDevice(control, request, store);
  control.backupLoad.admit();
  return device;
};

const backupRoutes: ControlRoute[] = [
  openTo(requireDevice, backups.readBackup, ({ parameters: { store, backup }, query, context }) =>
    readBackup(context, store, query.ledger_id, backup),
  ),
  openTo(requireMember, backups.listBackups, ({ parameters: { store, ledger }, query, context }) =>
    listBackups(context, store, ledger, query),
  ),
  openTo(requireDevice, backups.registerBackup, ({ caller, parameters, query, request, context }) =>
    context.backupLoad.during(() =>
      registerBackup(context, { ...parameters, device: caller }, query, request.body),
    ),
  ),
  openTo(requireDevice, backups.readPageList, async ({ parameters: { store, backup }, context }) => {
    const work = () => inSteps(listPages(context, store, backup));
    return new Reply(bytesAnswer(await context.longAnswers.run(work)));
  }),
  openTo(
    requireBackupTurn,
    backups.findMissingPages,
    async ({ parameters: { store, ledger }, request, context }) => {
      requireLedger(context, store, ledger);
      const work = () => inSteps(findMissingPages(context, store, request.body));
      return new Reply(bytesAnswer(await context.backupLoad.during(work)));
    },
  ),
  openTo(requireDevice, backups.sendPages, async ({ parameters: { store, ledger }, request, context }) => {
    requireLedger(context, store, ledger);
    const work = () => inSteps(keepPages(context, store, request.body, context.leftByDevicesBytes));
    await context.backupLoad.during(work);
  }),
  openTo(requireDevice, backups.readPages, async ({ parameters: { store, ledger }, request, context }) => {
    requireLedger(context, store, ledger);
    const work = () => inSteps(readPages(context, store, request.body));
    return new Reply(bytesAnswer(await context.longAnswers.run(work)));
  }),
];

const walletRoutes: ControlRoute[] = [
  openTo(requireMember, wallet.readWallet, ({ caller, parameters: { store }, context }) =>
    readWallet(context, store, caller.signIn.account),
  ),
  openTo(requireMember, wallet.listWalletUsage, ({ caller, parameters: { store }, context }) => ({
    items: listWalletUsage(context, store, caller.signIn.account),
  })),
];

const portalRoutes: ControlRoute[] = [
  openTo(requireDevice, askGstPortal, ({ parameters: { store, call }, body, request, context }) =>
    askPortal(context, { store, secret: deviceSecret(request) }, call, body),
  ),
];

const billRoutes: ControlRoute[] = [
  openTo(requireDevice, readBillPhotos, ({ parameters: { store }, body, context }) =>
    readBill(context, store, body),
  ),
];

export const controlRoutes: ControlRoute[] = [
  ...accountRoutes,
  ...gstinRoutes,
  ...deviceRoutes,
  ...authorityRoutes,
  ...backupRoutes,
  ...walletRoutes,
  ...portalRoutes,
  ...billRoutes,
  ...relayRoutes,
];

function signUpKey(request: HttpRequest): string {
  const key = request.headers['idempotency-key'] ?? '';
  if (/^[\x21-\x7e]{8,200}$/.test(key)) return key;
  throw new Refusal(400, 'A sign-up needs an Idempotency-Key of 8 to 200 characters.');
}

function requireItself(device: string, named: string): void {
  if (device !== named) throw new Refusal(409, 'Only the device itself can become the main device.');
}
