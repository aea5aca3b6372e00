import { useEffect, useLayoutEffect } from 'react';
import type { HeldPress } from '~/runtime/keyboard/key-press';
import { focusedElement } from './focus-context';
import {
  heldPress,
  isMenuKey,
  isShortcut,
  isTypedKey,
  letterTypedNow,
  type TypedAhead,
  typedAmong,
} from './held-key';
import { type HeldPointer, holdPointer, POINTER_EVENTS, pressAgain, pressedButton } from './held-pointer';
import { isComposing } from './key-event';
import { nextFrameDrawn } from './next-frame';
import { isDialogOpen, isPopupOpen } from './page-elements';
import { pressAsTyped } from './press-as-typed';

/** A save may take three minutes, and nobody types more in that time. */
const MOST_KEYS = 2_000;
/**
 * How long keys wait for a screen and its lists. A save ends by itself, and those that are on their way into their
 * fields take as long as a slow computer needs.
 */
const LONGEST_WAIT_MS = 15_000;
/** For the same keys while what stands before the screen is being kept or saved. It ends by itself, too. */
const LONGEST_KEEPING_MS = 60_000;

/**
 * What keys can wait for:
 * - `save`: an entry on its way into the books, however long that takes
 * - `leaving`: the entry that their user leaves, which is kept or saved first
 * - `screen`: the one that he has chosen, which comes after that
 * - an object: a part of the screen that has yet to load, such as the lists that are chosen from
 */
type AwaitedPart = 'save' | 'leaving' | 'screen' | object;

/** What is typed while an entry is saved. */
export interface KeysBehindSave {
  /** Gives the keys to the entry that stands on the screen by now, or comes there. False for keys of another screen. */
  release: () => boolean;
  /** Forgets the keys, since no next entry comes, and tells what was typed. Those for another screen stay. */
  drop: () => TypedAhead;
}

/**
 * Between the press that saves an entry and the next entry there is no field to type into. Whoever types on means the
 * next one: its first field gets the keys in their order, and as if they had come one after the other. A grid that
 * takes no changes while it is saved gets its keys in the same way.
 *
 * Some holds go on with the keys that wait already:
 * - `holdForScreen` with any keys
 * - `holdForRoute` where its user is on his way, behind `holdWhileKept`, `holdWhileSaved` or another `holdForRoute`
 * - `holdWhileKept` behind itself, and `holdWhileSaved` behind a save, too
 *
 * All others, and these elsewhere, begin anew. They drop what waits, except for the keys behind the one that is being
 * pressed: that one has led there.
 */
class KeysAhead {
  #held: (HeldPress | HeldPointer)[] = [];
  #path = '';
  /** Ends when no keys are held any more. */
  #listening: AbortController | null = null;
  /** Without any of these the keys wait until somebody has them played. */
  readonly #awaited = new Set<AwaitedPart>();
  /** The next entry stands there already, while the one before it is still being saved. */
  #hasNext = false;
  /** The keys go into their fields, one after the other, until something is awaited again. */
  #isPlaying = false;
  #givingUp: ReturnType<typeof setTimeout> | undefined;
  /** The button that was pressed with the mouse while keys were held, and that acted at once. */
  #button: Element | null = null;
  /** Keys of an open menu that are being pressed, whatever the others wait for. */
  #forMenu: HeldPress[] = [];

  /** Hears that what was typed for a screen has waited too long for it. */
  #onLate: (() => void) | undefined;

  readonly press = pressAsTyped;

  /** Has the screen that stands there tell of keys that waited too long for it. Answers how to end that. */
  hearLate(onLate: () => void): () => void {
    this.#onLate = onLate;
    return () => {
      if (this.#onLate === onLate) this.#onLate = undefined;
    };
  }

  /**
   * Holds the keys for what comes next. Where a held key has itself led there, the keys behind that one go on waiting.
   * The function that is answered drops them where nothing comes, and leaves those alone that wait for another screen by
   * then.
   */
  hold(): () => TypedAhead {
    const held = this.#isPlaying ? this.#held : [];
    this.drop();
    this.#held = held;
    this.#path = location.pathname;
    const listening = new AbortController();
    this.#listening = listening;
    const { signal } = listening;
    window.addEventListener('keydown', event => this.#take(event), { signal, capture: true });
    for (const type of POINTER_EVENTS) {
      window.addEventListener(type, event => this.#takePointer(event), { signal, capture: true });
    }
    this.#wait();
    return this.#dropLater();
  }

  /** Drops the keys that wait now, and those behind them. Keys for a screen that was chosen later stay. */
  #dropLater(): () => TypedAhead {
    const listening = this.#listening;
    return () => (this.#listening === listening ? this.drop() : 'nothing');
  }

  /** Holds the keys while an entry is saved, until one of the functions that are answered is called. */
  holdForSave(): KeysBehindSave {
    this.hold();
    clearTimeout(this.#givingUp);
    this.#awaited.add('save');
    const listening = this.#listening;
    let behind = this.#held;
    /** Whoever opens a menu goes on to something else, and be it to the same screen again. */
    let goesOn = false;
    const hearMenu = (event: KeyboardEvent) => {
      goesOn ||= isMenuKey(event);
    };
    if (listening) window.addEventListener('keydown', hearMenu, { signal: listening.signal, capture: true });
    /** Whether the keys still wait for this save: its user may have gone elsewhere. */
    const end = () => this.#listening === listening && this.#awaited.delete('save');
    return {
      release: () => {
        if (!end()) return false;
        behind = [];
        this.#wait();
        if (this.#hasNext) void this.play();
        return true;
      },
      drop: () => {
        const typed = typedAmong(behind);
        goesOn ||= this.#awaited.has('leaving');
        if (!end()) return typed;
        this.drop();
        return typed === 'nothing' && goesOn ? 'menu' : typed;
      },
    };
  }

  /** Forgets the keys that wait behind the one that is being pressed, if anything was typed with them. */
  dropTyped(): TypedAhead {
    const typed = typedAmong(this.#held);
    if (typed !== 'nothing') this.drop();
    return typed;
  }

  /**
   * Holds the keys for a screen that was chosen. Whoever has chosen it by its keys types on at once, and means its
   * first field. An address may lead on to another one before any screen has come. The function that is answered drops
   * the keys where none comes.
   */
  holdForRoute(longestMs = LONGEST_WAIT_MS): () => TypedAhead {
    const isOnHisWay = this.#awaited.delete('leaving') || this.#awaited.has('screen');
    if (!isOnHisWay) this.hold();
    this.#awaited.add('screen');
    this.#wait(longestMs);
    return this.#dropLater();
  }

  /**
   * Holds the keys while the entry on this screen is kept. The other screen comes after that, and keys meant for it
   * must not save the entry. Those that wait for that already go on waiting. The function that is answered gives them to
   * another entry that has come in its place.
   */
  holdWhileKept(): () => void {
    if (!this.#awaited.has('leaving')) this.hold();
    this.#awaited.add('leaving');
    this.#wait(LONGEST_KEEPING_MS);
    return () => {
      this.#awaited.delete('leaving');
      void this.play();
    };
  }

  /**
   * Holds the keys while what the user leaves is being saved. It has no draft: whether he gets to the other screen
   * depends on that save, which takes the keys along where it is refused.
   */
  holdWhileSaved(): void {
    if (this.#awaited.has('save')) this.#awaited.add('leaving');
    else this.holdWhileKept();
  }

  /** The screen that was on its way stands, with the focus at its start. */
  arrive(): void {
    if (!this.#awaited.delete('screen')) return;
    this.#path = location.pathname;
    void this.play();
  }

  /**
   * Holds the keys for a screen that has opened before all that it needs has come: Enter would stop at fields that fill
   * themselves a moment later, and all that follows would go one field astray. Keys that wait since a save go on
   * waiting. The function that is answered ends the waiting.
   */
  holdForScreen(): () => void {
    if (!this.#listening) this.hold();
    const part = {};
    this.#awaited.add(part);
    return () => {
      if (this.#awaited.delete(part)) void this.play();
    };
  }

  /** Keeps a key for the screen that its user has chosen, and before which something still asks him. */
  keepForNext(event: KeyboardEvent): void {
    if (this.#awaited.has('leaving') && isTypedKey(event)) this.#keep(this.#held, event);
  }

  /** Has a text typed again before the keys that wait, since their field has lost it. */
  typeFirst(text: string): void {
    if (this.#listening) this.#held.unshift(...Array.from(text, letterTypedNow));
  }

  /** Presses keys that an open menu has kept until now, one after the other and before all that wait. */
  async write(presses: readonly HeldPress[]): Promise<void> {
    const isWriting = this.#forMenu.length > 0;
    this.#forMenu.push(...presses);
    if (isWriting || !presses.length) return;
    if (!this.#listening) this.hold();
    for (let [next] = this.#forMenu; next && this.#isEarly && isPopupOpen(); [next] = this.#forMenu) {
      this.press(next);
      await nextFrameDrawn();
      this.#forMenu.shift();
    }
    // What is left was typed for the screen to which the menu has led.
    this.#held.unshift(...this.#forMenu.splice(0));
    void this.play();
  }

  /** Forgets the keys, and tells what they were: there is no next entry, and what was typed for it belongs nowhere. */
  drop(): TypedAhead {
    const typed = typedAmong(this.#held);
    clearTimeout(this.#givingUp);
    this.#listening?.abort();
    this.#listening = null;
    this.#awaited.clear();
    this.#hasNext = false;
    this.#isPlaying = false;
    this.#held = [];
    this.#button = null;
    return typed;
  }

  /** Gives the keys to the next entry, which stands by now with the focus in its first field. */
  async play(): Promise<void> {
    const listening = this.#listening;
    if (this.#awaited.has('save')) this.#hasNext = true;
    if (!listening || this.#isPlaying || this.#isEarly) return;
    if (location.pathname !== this.#path) return void this.drop();
    this.#isPlaying = true;
    clearTimeout(this.#givingUp);
    // What a key sets off may need a frame, such as a list that opens or a focus that goes on. So does the new entry.
    await nextFrameDrawn();
    while (this.#listening === listening) {
      // The focus has stayed on the button that was pressed meanwhile, and the keys aren't meant for that.
      if (this.#button?.contains(focusedElement())) return void this.drop();
      this.#button = null;
      if (this.#isEarly) {
        // A part of the screen that has come still waits for something itself.
        this.#isPlaying = false;
        this.#wait();
        return;
      }
      const next = this.#held.shift();
      if (!next) return void this.drop();
      if ('types' in next) {
        // A press that can't be made any more takes the keys behind it along: they were meant for where it led.
        if (!pressAgain(next)) return void this.drop();
        const [following] = this.#held;
        if (following && 'types' in following) continue;
      } else {
        this.press(next);
      }
      await nextFrameDrawn();
    }
  }

  /** Whether any keys wait that were typed. */
  get hasKeys(): boolean {
    return this.#held.length > 0;
  }

  get isHolding(): boolean {
    return this.#listening !== null;
  }

  /** Whether an entry is on its way into the books, or waits for what it is checked against. */
  get awaitsSave(): boolean {
    return this.#awaited.has('save');
  }

  /** Whether a press is held and comes again in its turn: whoever hears it before this listener leaves it alone. */
  comesAgain({ isTrusted }: KeyboardEvent): boolean {
    return this.isHolding && isTrusted;
  }

  /** Whether the keys wait for nothing any more, and go into their fields one after the other. */
  get isPlaying(): boolean {
    return this.#isPlaying;
  }

  get #isEarly(): boolean {
    return this.#awaited.size > 0;
  }

  /** Whether the user has gone to another screen, where he types for that one. */
  get #hasLeft(): boolean {
    return !this.#awaited.has('screen') && location.pathname !== this.#path;
  }

  #wait(longestMs = LONGEST_WAIT_MS): void {
    clearTimeout(this.#givingUp);
    this.#givingUp = setTimeout(() => {
      // Whoever is asked whether he leaves takes the time that he needs.
      if (this.#awaited.has('leaving') && isDialogOpen()) return this.#wait(longestMs);
      if (this.drop() !== 'nothing') this.#onLate?.();
    }, longestMs);
  }

  #take(event: KeyboardEvent): void {
    if (this.#hasLeft) {
      this.drop();
      return;
    }
    const { key, altKey, ctrlKey, metaKey, repeat } = event;
    const hasOthers = this.#held.length > 0;
    const isBehind = hasOthers && isShortcut(event);
    if (!(isTypedKey(event) || isBehind) || !event.isTrusted || isComposing(event)) return;
    // Escape and the browser's own shortcuts act at once, as those of the page do where nothing was typed before them.
    // And yet none overtakes what is being written.
    const isImmediate = key === 'Escape' || altKey || ctrlKey || metaKey;
    if (isImmediate && !isBehind && !(this.#isPlaying && hasOthers)) return;
    const isForMenu = this.#forMenu.length > 0;
    // Something else asks for the keys, such as for the PIN.
    if (!this.#isPlaying && !isForMenu && isPopupOpen()) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (!isBehind || !repeat) this.#keep(isForMenu ? this.#forMenu : this.#held, event);
  }

  #keep(line: (HeldPress | HeldPointer)[], event: KeyboardEvent): void {
    if (line.length < MOST_KEYS) line.push(heldPress(event));
  }

  /**
   * A click keeps its place behind the keys that were typed before it: they would go into the field that it leads to.
   * Buttons wait only while keys are being written, and not for the screen or the save that those wait for.
   */
  #takePointer(event: MouseEvent): void {
    if (this.#hasLeft) {
      this.drop();
      return;
    }
    if (!this.#held.length && !this.#isPlaying) return;
    if (!event.isTrusted || (!this.#isPlaying && isPopupOpen())) return;
    const button = this.#isPlaying ? null : pressedButton(event);
    if (button) {
      this.#button = button;
      // The link leads to another screen than the one that the keys were typed for.
      if (button.matches('a')) this.#held = [];
      return;
    }
    const held = holdPointer(event);
    if (held && this.#held.length < MOST_KEYS) this.#held.push(held);
  }
}

export const keysAhead = new KeysAhead();

/**
 * Holds the keys for a screen that opens, and for an entry also after a save, until `isReady` tells that all it needs
 * has loaded.
 */
export function useKeysAhead(isReady: boolean): void {
  useLayoutEffect(() => (isReady ? undefined : keysAhead.holdForScreen()), [isReady]);
  useEffect(() => {
    if (isReady) void keysAhead.play();
  }, [isReady]);
}

/**
 * Holds the keys while a save leads to another screen: whoever types on means that one. The save may answer the
 * function that opens it. Where either answers false, it leads nowhere, and `onLost` hears of keys that were typed for
 * it.
 */
export async function typeAheadOf(
  save: () => Promise<unknown>,
  onLost?: (typed: TypedAhead) => void,
): Promise<unknown> {
  const drop = keysAhead.holdForRoute(LONGEST_KEEPING_MS);
  const lose = () => {
    const { hasKeys } = keysAhead;
    const typed = drop();
    if (hasKeys) onLost?.(typed);
  };
  const follow = async (lead: () => unknown) => {
    let next: unknown = false;
    try {
      next = await lead();
    } finally {
      if (next === false) lose();
    }
    return next;
  };
  const open = await follow(save);
  return typeof open === 'function' ? () => follow(() => open()) : open;
}
