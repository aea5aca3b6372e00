import { join } from 'node:path';
import { move } from '@zarvo/service/held-files';
import { readTextIfThere, writeFileSafely } from '@zarvo/service/safe-file';
import { SerialQueue } from '@zarvo/service/serial-queue';
import { refusalOf, sentencesAbout } from '@zarvo/service/storage-refusal';
import { Workspace } from './workspace';

const MAX_LENGTH = 2_000_000;
const SAVE_AFTER_MS = 120;

const NOT_SAVED = 'The tab workspace could not be saved. Check available disk space and folder permissions.';
const ABOUT_TABS = sentencesAbout('the open tabs', '. They were not saved');

interface WorkspaceFilesOptions {
  /** The user data folder. */
  folder: string;
  /** Called for the first save in the background that fails after a good one. */
  failed(sentence: string): void;
}

/** Keeps the tabs on disk: those of the window, and a copy for each account that has signed in here. */
export class WorkspaceFiles {
  readonly #options: WorkspaceFilesOptions;
  readonly #writes = new SerialQueue();
  #timer: NodeJS.Timeout | undefined;
  #failure: unknown = null;

  constructor(options: WorkspaceFilesOptions) {
    this.#options = options;
  }

  /** The tabs of the last run. A file that can't be read is set aside, with the sentence for the user as `problem`. */
  async read(): Promise<{ workspace: Workspace; problem: string | null }> {
    const file = this.#file();
    try {
      return { workspace: (await readWorkspace(file)) ?? new Workspace(), problem: null };
    } catch {
      await move(file, `${file}.invalid-${Date.now()}`).catch(() => undefined);
      const problem = 'Saved tabs could not be restored. The previous workspace file has been retained.';
      return { workspace: new Workspace(), problem };
    }
  }

  /** The tabs that an account had here before. */
  async readOwn(ownerId: string): Promise<Workspace> {
    const workspace = await readWorkspace(this.#file(ownerId));
    if (workspace && workspace.ownerId !== ownerId) {
      throw new Error('The saved workspace belongs to another account');
    }
    return workspace ?? new Workspace();
  }

  saveSoon(workspace: Workspace): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(async () => {
      const isKnown = this.#failure !== null;
      await this.#save(workspace);
      if (this.#failure && !isKnown) this.#options.failed(sentenceOf(this.#failure));
    }, SAVE_AFTER_MS);
  }

  /** Fails when the tabs as they are now could not be written. */
  async saveNow(workspace: Workspace): Promise<void> {
    clearTimeout(this.#timer);
    await this.#save(workspace);
    if (this.#failure) throw new Error(sentenceOf(this.#failure), { cause: this.#failure });
  }

  #save(workspace: Workspace): Promise<void> {
    const snapshot = workspace.snapshot();
    const text = JSON.stringify(snapshot);
    return this.#writes.run(async () => {
      try {
        await writeFileSafely(this.#file(), text);
        if (snapshot.ownerId) await writeFileSafely(this.#file(snapshot.ownerId), text);
        this.#failure = null;
      } catch (error) {
        this.#failure = error;
      }
    });
  }

  #file(ownerId?: string): string {
    const { folder } = this.#options;
    return ownerId ? join(folder, 'workspaces', `${ownerId}.json`) : join(folder, 'workspace.json');
  }
}

function sentenceOf(failure: unknown): string {
  return refusalOf(failure, ABOUT_TABS)?.message ?? NOT_SAVED;
}

/** Reads saved tabs; null when there is no such file. */
async function readWorkspace(file: string): Promise<Workspace | null> {
  const text = await readTextIfThere(file);
  if (text === null) return null;
  if (text.length > MAX_LENGTH) throw new Error('The saved workspace is too large');
  return Workspace.read(JSON.parse(text));
}
