/*
 * Holds the open tabs in strip order, the closed ones newest first, and which tab is active. Saved
 * data enters through read, which checks it and drops repeated ids; snapshot goes the other way
 * and passes the tabs through the same readTab. In between, remove moves a tab from the open list
 * to the closed one and reopen brings it back under the same id. Whatever adds an open tab checks
 * the limit first, and activeId is empty when none is open.
 */
import type { TabState } from '@zarvo/native-contract/bridge';
import { isIdentifier } from '@zarvo/native-contract/identifier';
import { fieldsOf, newTab, readTab, type SavedTab, type Tab } from './saved-tab';

interface WorkspaceSnapshot {
  version: 1;
  /** The id of the user whose tabs these are; empty while nobody has signed in. */
  ownerId: string;
  activeId: string;
  tabs: SavedTab[];
  /** The tabs that were closed lately, the newest first. */
  closed: SavedTab[];
}

const MAX_OPEN = 100;
const MAX_CLOSED = 20;

/** The window's tabs, open and lately closed. */
export class Workspace {
  ownerId = '';
  activeId = '';
  #tabs: Tab[] = [];
  #closed: Tab[] = [];

  /** Takes what a file holds, or fails with what is wrong in it. */
  static read(saved: unknown): Workspace {
    const { version, ownerId, activeId, tabs, closed } = fieldsOf(saved);
    if (version !== 1 || !Array.isArray(tabs)) throw new Error('The saved workspace is invalid');
    if (ownerId !== '' && !isIdentifier(ownerId)) throw new Error('Invalid workspace owner');

    // Shared by both lists, and the open tabs are read first: an id that is open can't also be
    // among the closed.
    const known = new Set<string>();
    // Cut to 100 entries before reading, so that later ones aren't even checked. One bad entry
    // among them fails the whole read. Set.add returns the set, which is truthy, so a new id is
    // kept and remembered in one step.
    const readNew = (list: unknown[]): Tab[] =>
      list
        .slice(0, MAX_OPEN)
        .map(readTab)
        .filter(({ id }) => !known.has(id) && known.add(id));

    const workspace = new Workspace();
    workspace.ownerId = ownerId;
    workspace.#tabs = readNew(tabs);
    // Cut to 20 after repeated ids are gone, so that those take up no places.
    workspace.#closed = readNew(Array.isArray(closed) ? closed : []).slice(0, MAX_CLOSED);
    const active = workspace.find(activeId) ?? workspace.#tabs[0];
    workspace.activeId = active?.id ?? '';
    return workspace;
  }

  /**
   * The live array, not a copy: create and reopen push onto it, while drop and move put a new one
   * in its place. Ask again after a change rather than keep it.
   */
  get tabs(): readonly Tab[] {
    return this.#tabs;
  }

  get closed(): readonly Tab[] {
    return this.#closed;
  }

  get active(): Tab | undefined {
    return this.find(this.activeId);
  }

  find(id: unknown): Tab | undefined {
    return this.#tabs.find(tab => tab.id === id);
  }

  get(id: unknown): Tab {
    const tab = this.find(id);
    if (!tab) throw new Error('This tab is no longer open');
    return tab;
  }

  create(address?: unknown, source?: Tab): Tab {
    this.#requireRoom('opening another');
    const tab = newTab(address, source);
    this.#tabs.push(tab);
    this.activeId = tab.id;
    return tab;
  }

  /** Closes a tab; the one that takes its place is shown next. */
  remove(id: string): void {
    // Fetched before drop, after which it could no longer be found; an unknown id throws here and
    // changes nothing.
    const tab = this.get(id);
    this.drop(id);
    const others = this.#closed.filter(closed => closed.id !== id);
    this.#closed = [{ ...tab, loading: false }, ...others].slice(0, MAX_CLOSED);
  }

  /** Takes a tab out as if it had never been there. */
  drop(id: string): void {
    const place = this.#tabs.findIndex(tab => tab.id === id);
    this.#tabs = this.#tabs.filter(tab => tab.id !== id);
    // After the removal, the old place holds the right-hand neighbour. If the last tab was
    // removed, the new last one is taken, and with none left the id is empty.
    if (this.activeId === id) this.activeId = (this.#tabs[place] ?? this.#tabs.at(-1))?.id ?? '';
  }

  reopen(): Tab | undefined {
    // Checked before the shift, so that a refusal leaves the closed tab in its list.
    this.#requireRoom('reopening another');
    const tab = this.#closed.shift();
    if (!tab) return undefined;
    this.#tabs.push(tab);
    this.activeId = tab.id;
    return tab;
  }

  move(id: unknown, index: unknown): void {
    const isPlace =
      typeof index === 'number' && Number.isInteger(index) && index >= 0 && index < this.#tabs.length;
    if (!isPlace) throw new Error('Invalid tab position');
    const tab = this.get(id);
    const others = this.#tabs.filter(other => other !== tab);
    // The index is the tab's final place, counted without the tab itself: moving a to 2 in a, b, c
    // gives b, c, a.
    this.#tabs = [...others.slice(0, index), tab, ...others.slice(index)];
  }

  /**
   * Copies of the tabs without their ledger; unlike a snapshot, they keep the error and the
   * loading and dirty marks.
   */
  state(): { activeId: string; tabs: TabState[] } {
    const tabs = this.#tabs.map(({ ledger: _, ...tab }) => tab);
    return { activeId: this.activeId, tabs };
  }

  /**
   * readTab makes new objects, so later changes to the tabs don't reach a snapshot. It throws if a
   * tab's id or address isn't valid.
   */
  snapshot(): WorkspaceSnapshot {
    return {
      version: 1,
      ownerId: this.ownerId,
      activeId: this.activeId,
      tabs: this.#tabs.map(readTab),
      closed: this.#closed.map(readTab),
    };
  }

  #requireRoom(forWhat: string): void {
    if (this.#tabs.length >= MAX_OPEN) throw new Error(`Close a tab before ${forWhat}`);
  }
}
