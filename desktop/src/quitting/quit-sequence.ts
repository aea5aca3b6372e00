import type { DesktopSessions, FailedBackup } from '../sessions/desktop-sessions';
import type { DesktopTabs } from '../window/desktop-tabs';
import { needsBackup, yearName, yearNames } from './backup-warning';

const [CANCEL, TRY_AGAIN] = [0, 1];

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
  run({ isRestart = false } = {}): Promise<void> {
    this.#running ??= this.#tabs
      .end(() => this.#run(isRestart))
      .finally(() => {
        this.#running = null;
      });
    return this.#running;
  }

  async #run(isRestart: boolean): Promise<void> {
    const { workspace, files, contexts, views } = this.#tabs;
    const message = isRestart ? 'Restart Zarvo?' : 'Quit Zarvo?';
    const mayEnd = (await this.#tabs.confirmDirty(message, workspace.tabs)) && (await this.#backUp());
    if (!mayEnd) return;
    this.#tabs.isEnding = true;
    try {
      await files.saveNow(workspace);
      await contexts.hold(() => this.#sessions.shutdown());
    } catch (error) {
      this.#tabs.isEnding = false;
      throw error;
    }
    views.destroyAll();
    await this.#quit(isRestart);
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
