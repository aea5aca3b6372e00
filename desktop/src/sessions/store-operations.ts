import type { Authority } from '@zarvo/native-contract/authority';
import type { RestoreOutcome } from '@zarvo/native-contract/bridge';
import {
  Controller,
  type ControllerOptions,
  type Restore,
  type StoreAction,
} from '@zarvo/native-runtime/controller';
import type { Year } from '@zarvo/native-runtime/native-host';
import {
  finishSourceTransfer,
  isMoving,
  resumeTransfer,
  startTransfer,
} from '@zarvo/native-runtime/source-transfer';
import { readAuthority } from '@zarvo/native-runtime/store-calls';
import type { DesktopHost } from '../host/desktop-host';
import type { OpenYears } from './open-years';
import { isEdited, keyFor, settleAll } from './session-entry';

/**
 * What is done to whole stores and years: moving the main device, backing up, restoring. Each operation belongs into
 * the sessions' queue, and closes the open years that it replaces only once all its checks are done.
 */
export class StoreOperations {
  readonly #host: DesktopHost;
  readonly #years: OpenYears;
  readonly #options: ControllerOptions;
  /** Controllers whose work hasn't settled. */
  readonly #unfinished = new Set<Controller>();

  constructor(host: DesktopHost, years: OpenYears, options: ControllerOptions) {
    this.#host = host;
    this.#years = years;
    this.#options = { ...options, backgroundTasks: false };
  }

  /** Makes a controller with a host of its own. It counts as unfinished until `settled`. */
  begin(options: ControllerOptions = {}): { host: DesktopHost; controller: Controller; settled(): void } {
    const host = this.#host.fork();
    const controller = new Controller(host, { ...this.#options, ...options });
    this.#unfinished.add(controller);
    return { host, controller, settled: () => this.#unfinished.delete(controller) };
  }

  /** Ends what a failed operation has left running. */
  closeUnfinished(): Promise<void> {
    return settleAll(
      [...this.#unfinished].map(async controller => {
        await controller.closeLedger();
        this.#unfinished.delete(controller);
      }),
    );
  }

  deviceAction(request: StoreAction): Promise<Authority> {
    const { storeId, action, body } = request;
    if (action === 'handoff-start') {
      return startTransfer(this.#host, storeId, body, authority => this.#leave(storeId, authority));
    }
    return this.#withController(
      controller => controller.deviceAction(request),
      () => this.#years.stop(this.#years.ofStore(storeId)),
    );
  }

  resumeTransfer(storeId: string): Promise<Authority> {
    return resumeTransfer(this.#host, storeId, authority => this.#leave(storeId, authority));
  }

  backUp(year: Year): Promise<unknown> {
    const entry = this.#years.find(keyFor({ ...year, mode: 'local' }));
    if (entry) return entry.controller.backup(year);
    return this.#withController(controller => controller.backup(year));
  }

  restore(restore: Restore): Promise<RestoreOutcome> {
    return this.#withController(
      controller => controller.restore(restore),
      () => {
        const open = this.#years.ofStore(restore.storeId);
        return this.#years.stop(open.filter(({ session }) => session.ledgerId === restore.ledgerId));
      },
    );
  }

  /** Looks at the store's authority when its years can't go on as they were opened, and does what that asks for. */
  async meetAuthorityChange(storeId: string): Promise<void> {
    const edited = this.#years.ofStore(storeId).filter(isEdited);
    if (!edited.length) return;
    const authority = await readAuthority(this.#host, storeId, 'device');
    const device = await this.#host.getDevice(storeId);
    const isOurs =
      authority.primary_device_id === device?.id && edited.every(({ epoch }) => epoch === authority.epoch);
    if (isOurs && authority.status === 'active') {
      await this.#years.stop(edited.filter(({ isRetiring }) => isRetiring));
    } else if (isOurs && isMoving(authority)) {
      await this.#leave(storeId, authority);
    } else {
      await this.#years.freeze(edited);
      await this.#years.stop(this.#years.ofStore(storeId));
    }
  }

  /** Does this computer's part in moving the main device away from it. */
  #leave(storeId: string, authority: Authority): Promise<void> {
    const entries = this.#years.ofStore(storeId);
    return finishSourceTransfer(this.#host, storeId, authority, {
      freeze: () => this.#years.freeze(entries),
      backUp: ledgerId => this.backUp({ storeId, ledgerId }),
      stop: () => this.#years.stop(entries),
    });
  }

  async #withController<Result>(
    operation: (controller: Controller) => Promise<Result>,
    beforeReplacing?: () => Promise<void>,
  ): Promise<Result> {
    const { controller, settled } = this.begin(beforeReplacing && { beforeReplacing });
    try {
      return await operation(controller);
    } finally {
      await controller.closeLedger();
      settled();
    }
  }
}
