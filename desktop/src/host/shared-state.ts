import { hostname } from 'node:os';
import { join } from 'node:path';
import type { OperationProgress } from '@zarvo/native-contract/ledger-session';
import { ENGINE_WAITS, type EngineProcess, type EngineWaits } from '@zarvo/native-runtime/engine-process';
import { EngineProgram } from '@zarvo/native-runtime/engine-program';
import type { RunningEngine } from '@zarvo/native-runtime/native-host';
import { removeLeftOneShotFiles } from '@zarvo/native-runtime/one-shot-file';
import { PinTries } from '@zarvo/service/pin-tries';
import { deviceName } from '../device-name';
import { launchTrace, launchTraceFile } from '../launch-trace';
import { makeFolder } from '../platform/folders';
import type { Platform } from '../platform/platform';
import { AuthorityMemory } from './authority-memory';
import { trustedControlURL } from './control-origin';
import { ControlRequests } from './control-requests';
import { type DeviceCredential, DeviceVault } from './device-vault';

export interface DesktopHostOptions {
  platform: Pick<Platform, 'userData' | 'resources' | 'secrets'>;
  controlUrl: string;
  /** ZARVO_BACKEND_BIN names another engine. */
  environment?: NodeJS.ProcessEnv;
  waits?: Partial<EngineWaits>;
}

export type PrintRelayed = (engine: RunningEngine | null, route: string, printer: string) => Promise<void>;

/** What all hosts of this process have in common. */
export class HostSharedState {
  /** The folder that holds every file of the hosts. */
  readonly root: string;
  readonly control: ControlRequests;
  readonly vault: DeviceVault;
  readonly authorities: AuthorityMemory;
  readonly program: EngineProgram;
  readonly waits: EngineWaits;
  /** The running engines by their year's folder, so that no year is run or replaced twice. */
  readonly running = new Map<string, EngineProcess>();
  /** By company, until when the lease ran under which its main device's place was refused to this computer first. */
  readonly refusedUnderLease = new Map<string, string>();
  /** Counts wrong admin PINs that restores were given. */
  readonly pinTries = new PinTries();
  label = hostname();
  onProgress: ((progress: OperationProgress) => void) | null = null;
  printRelayed: PrintRelayed | null = null;
  onLatePrintFailure: ((error: unknown) => void) | null = null;
  #initialization: Promise<void> | null = null;
  #named: Promise<void> | null = null;

  constructor({ platform, controlUrl, environment = process.env, waits }: DesktopHostOptions) {
    this.root = join(platform.userData, 'managed');
    this.control = new ControlRequests(trustedControlURL(controlUrl), storeId => this.credential(storeId));
    this.vault = new DeviceVault(this.root, platform.secrets);
    this.authorities = new AuthorityMemory(this.root);
    this.program = new EngineProgram(platform.resources, environment, {
      trace: launchTrace,
      traceFile: launchTraceFile,
    });
    this.waits = { ...ENGINE_WAITS, ...waits };
  }

  /** Reads this computer's device identities, once. Whatever needs them waits for that, and fails as it does. */
  init(): Promise<void> {
    this.#initialization ??= this.#initialize();
    // Nobody may be waiting yet when the reading fails.
    this.#initialization.catch(() => undefined);
    return this.#initialization;
  }

  /** Settles once the label is this computer's own name. */
  name(): Promise<void> {
    this.#named ??= deviceName().then(name => {
      this.label = name;
      launchTrace('device-named');
    });
    return this.#named;
  }

  async credential(storeId: string): Promise<DeviceCredential | null> {
    await this.init();
    return this.vault.get(storeId);
  }

  async #initialize(): Promise<void> {
    void this.name();
    makeFolder(this.root);
    await removeLeftOneShotFiles(this.root);
    await this.vault.open();
  }
}
