/*
 * Keeps the strip's view and a map from tab ids to page views, and tells the window how to arrange
 * them. Changes to the shown tab, the bar's height, full screen or the strip's reveal end in
 * layOut, which sends the whole arrangement anew from the fields. Full screen comes in as a window
 * event, which also starts and stops the reveal's timer. Making, destroying or handing over a view
 * lays nothing out, so show must follow where the visible page is concerned.
 */
import type { TabFrame } from '@zarvo/native-contract/bridge';
import { type AppWindow, type PageView, STRIP_VIEW } from '../platform/platform';
import { StripReveal } from './strip-reveal';

const BAR_HEIGHT = { first: 40, least: 24, most: 256 };

/** Room for the window's own buttons where they are drawn over the strip. */
const MAC_BUTTONS_INSET = 76;
const WINDOW_BUTTONS_INSET = 138;

/** The strip across the window's top and the page of each tab below it, of which one shows. */
export class TabViews {
  readonly strip: PageView;
  readonly reveal: StripReveal;
  readonly #window: AppWindow;
  readonly #views = new Map<string, PageView>();
  /**
   * Counts up and isn't lowered when a view is destroyed, so that no view gets the name of an
   * earlier one.
   */
  #madeViews = 0;
  #shownTab = '';
  #barHeight = BAR_HEIGHT.first;
  #isFullScreen = false;

  /** `needsStrip` tells whether it should stay in sight in full screen. */
  constructor(window: AppWindow, needsStrip: () => boolean) {
    this.#window = window;
    this.strip = window.createView(STRIP_VIEW);
    this.reveal = new StripReveal({
      // Read at each look of the reveal, so a height from setBar counts without a new StripReveal.
      barHeight: () => this.#barHeight,
      isNeeded: () => this.strip.hasFocus() || needsStrip(),
      changed: () => this.layOut(),
    });
    window.on('fullScreen', on => {
      this.#isFullScreen = on;
      // This hides the strip without calling changed, which is why layOut is called below. The
      // flag is set first because both frame and layOut read it.
      this.reveal.follow(on);
      this.strip.send('zarvoTabs.onFrame', this.frame());
      this.layOut();
    });
    // Without focus the pointer counts as elsewhere, so passing over the window doesn't bring the
    // strip out.
    window.on('pointer', y => this.reveal.pointerAt(window.hasFocus() ? y : null));
    window.on('closed', () => this.reveal.follow(false));
  }

  get shown(): PageView | undefined {
    return this.#views.get(this.#shownTab);
  }

  find(tabId: string): PageView | undefined {
    return this.#views.get(tabId);
  }

  tabOf(viewId: string): string | undefined {
    return [...this.#views].find(([, view]) => view.id === viewId)?.[0];
  }

  /** Makes a tab's view. Its name isn't the tab's: with another account it can go over to another tab. */
  create(tabId: string): PageView {
    this.#madeViews += 1;
    const view = this.#window.createView(`tab-${this.#madeViews}`);
    this.#views.set(tabId, view);
    return view;
  }

  destroy(tabId: string): void {
    this.#views.get(tabId)?.destroy();
    this.#views.delete(tabId);
  }

  destroyAll({ except }: { except?: string } = {}): void {
    // The ids are copied first, since destroy deletes from the map.
    for (const tabId of [...this.#views.keys()]) if (tabId !== except) this.destroy(tabId);
  }

  sendToTabs(channel: string, value: unknown): void {
    for (const view of this.#views.values()) view.send(channel, value);
  }

  sendTo(tabIds: readonly string[], channel: string, value: unknown): void {
    for (const id of tabIds) this.find(id)?.send(channel, value);
  }

  /**
   * Deleting before setting keeps the view even when both ids are the same. The shown tab's id
   * stays as it was: if that was fromTab, shown is undefined until show is called with toTab.
   */
  handOver(fromTab: string, toTab: string): void {
    const view = this.#views.get(fromTab);
    this.#views.delete(fromTab);
    if (view) this.#views.set(toTab, view);
  }

  show(tabId: string): void {
    this.#shownTab = tabId;
    this.layOut();
  }

  /**
   * A shown tab that has no view yet is passed as an empty id.
   */
  layOut(): void {
    this.#window.layout({
      barHeight: this.#barHeight,
      shown: this.shown?.id ?? '',
      stripVisible: !this.#isFullScreen || this.reveal.isRevealed,
      fullScreen: this.#isFullScreen,
    });
  }

  setBar(height: number, background: string, foreground: string): void {
    // Rounded up, then held within 24 and 256: 30.2 gives 31, 10 gives 24 and 300 gives 256.
    this.#barHeight = Math.min(Math.max(Math.ceil(height), BAR_HEIGHT.least), BAR_HEIGHT.most);
    this.#window.setColours(background, foreground);
    this.layOut();
  }

  frame(system = process.platform): TabFrame {
    const hasButtons = this.#window.drawsButtonsOverStrip && !this.#isFullScreen;
    return {
      insetLeft: hasButtons && system === 'darwin' ? MAC_BUTTONS_INSET : 0,
      insetRight: hasButtons && system !== 'darwin' ? WINDOW_BUTTONS_INSET : 0,
      fullScreen: this.#isFullScreen,
    };
  }

  /**
   * The field itself changes when the window's fullScreen event arrives, not here.
   */
  toggleFullScreen(): Promise<void> {
    return this.#window.setFullScreen(!this.#isFullScreen);
  }
}
