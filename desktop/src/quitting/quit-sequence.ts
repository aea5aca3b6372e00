import { messageOf } from '@zarvo/values/message-of';
import type { DesktopSessions, FailedBackup } from '../sessions/desktop-sessions';
import type { DesktopTabs } from '../window/desktop-tabs';
import { needsBackup, yearName, yearNames } from './backup-warning';

const [CANCEL, TRY_AGAIN] = [0, 1];

export interface Ending {
  isRestart?: boolean;
  /** The process was told to end from outside its window. */
  isSignalled?: boolean;
}

async function tellOnConsole(problem: string): Promise<number> {
  console.error(problem);
  return CANCEL;
}

/** Ends the application once nothing unsaved or not backed up is lost, or the user accepts that it is. */
export class QuitSequence {
  readonly #tabs: DesktopTabs;
  readonly #sessions: DesktopSessions;
  readonly #quit: (isRestart: boolean) => Promise<void>;
  #running: Promise<void> | null = null;

  constructor(tabs: DesktopTabs, sessions: DesktopSessions, quit: (isRestart: boolean) => Promise<void>) {
    this.#tabs = tabs;
    this.#sessions = sessions;
    this.#quit = quit;
  }

  /** Begins the end of the application. Whoever asks again while it runs gets the same one. */
  run({ isRestart = false, isSignalled = false }: Ending = {}): Promise<void> {
    this.#running ??= this.#tabs
      .end(() => this.#run(isRestart, isSignalled))
      .finally(() => {
        this.#running = null;
      });
    return this.#running;
  }

  async #run(isRestart: boolean, isSignalled: boolean): Promise<void> {
    const { workspace, contexts, views } = this.#tabs;
    const message = isRestart ? 'Restart Zarvo?' : 'Quit Zarvo?';
    // Where the disk takes nothing more, questions would come from that alone, and whoever sends a signal may have no
    // window to answer them in.
    const isForced = isSignalled && !(await this.#keepTabs(tellOnConsole));
    const mayEnd =
      isForced || ((await this.#tabs.confirmDirty(message, workspace.tabs)) && (await this.#backUp()));
    if (!mayEnd) return;
    this.#tabs.isEnding = true;
    let hasEnded = false;
    try {
      if (!isForced && !(await this.#keepTabs(problem => this.#askAboutTabs(problem)))) return;
      await contexts.hold(() => this.#sessions.shutdown());
      hasEnded = true;
    } finally {
      this.#tabs.isEnding = hasEnded;
    }
    views.destroyAll();
    await this.#quit(isRestart);
  }

  /** Saves the open tabs. Where that fails, the answer to it says what follows: another try, or whether to go on. */
  async #keepTabs(failed: (problem: string) => Promise<number>): Promise<boolean> {
    for (;;) {
      try {
        await this.#tabs.files.saveNow(this.#tabs.workspace);
        return true;
      } catch (error) {
        const answer = await failed(messageOf(error));
        if (answer !== TRY_AGAIN) return answer !== CANCEL;
      }
    }
  }

  #askAboutTabs(problem: string): Promise<number> {
    return this.#tabs.ask({
      message: 'The open tabs are not saved',
      detail: `${problem}\n\nWhat stands in the books is safe. The next start opens the tabs that were saved last.`,
      buttons: ['Cancel', 'Try again', 'Quit anyway'],
      defaultId: TRY_AGAIN,
      cancelId: CANCEL,
    });
  }

  /** Backs up what needs it, and answers whether to go on with the end. */
  async #backUp(): Promise<boolean> {
    for (;;) {
      const years = (await this.#sessions.backups()).filter(needsBackup);
      if (!years.length) return true;
      this.#tabs.quitNotice = { tone: 'busy', text: 'Backing up before closing…' };
      this.#tabs.changed();
      let failed: FailedBackup[];
      try {
        failed = await this.#sessions.backUp(years);
      } finally {
        this.#tabs.quitNotice = null;
        this.#tabs.changed();
      }
      if (!failed.length) return true;
      const answer = await this.#askAbout(failed);
      if (answer !== TRY_AGAIN) return answer !== CANCEL;
    }
  }

  #askAbout(failed: FailedBackup[]): Promise<number> {
    const names = yearNames(this.#tabs.workspace);
    const lines = failed.map(year => `${yearName(year, names)}: ${year.error}`);
    return this.#tabs.ask({
      message: 'Changes are not backed up',
      detail: `${lines.join('\n')}\n\nThey are saved on this computer and will be backed up the next time Zarvo opens them here.`,
      buttons: ['Cancel', 'Try again', 'Quit anyway'],
      defaultId: TRY_AGAIN,
      cancelId: CANCEL,
    });
  }
}
