/*
 * Draws the numbered pads as a list that folds, with links at its ends. One pair of keys, the open
 * pad and its open entry, is the whole state, so opening something folds what was open at its
 * level. Entries without actions are links at once; the others are buttons that unfold their
 * actions as links. Following a link runs onChoose, which goes down unchanged from the sheet.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { classNames } from '~/kit/theme/class-names';
import type { MenuEntry, MenuPad } from '~/runtime/menu/menu-pad';
import { menuTarget } from '~/runtime/menu/menu-search';
import { AddressLink } from '../address-link';
import styles from './phone-menu.module.css';

/** The letter or digit of what is open; empty for nothing. */
export interface Unfolded {
  pad: string;
  /** The pad's entry whose own menu is open. */
  entry: string;
}

interface PhonePadsProps {
  pads: readonly MenuPad[];
  path: string;
  current: string;
  start: Unfolded;
  onChoose: () => void;
}

/** The numbered menus under each other. One is unfolded at a time, and in it one entry with a menu of its own. */
export function PhonePads({ pads, path, current, start, onChoose }: PhonePadsProps) {
  // The start is read on mounting alone; a later change of it leaves an unfolded pad as it is.
  const [unfolded, setUnfolded] = useState<Unfolded>(start);
  // The ref sits on the unfolded section and moves with it. React has set it by the time the
  // layout effect below runs.
  const open = useRef<HTMLElement>(null);
  // Menus above the tapped heading fold when it unfolds, and may have taken it out of sight.
  useLayoutEffect(() => {
    // With everything folded there is nothing to bring into sight. The effect depends on the pad
    // alone, so unfolding an entry doesn't scroll.
    if (!unfolded.pad) return;
    // First the heading comes into sight, then as much of its section as fits. With "nearest",
    // nothing moves if the part is already fully visible. This runs before painting, so the list
    // doesn't visibly jump.
    open.current?.firstElementChild?.scrollIntoView({ block: 'nearest' });
    open.current?.scrollIntoView({ block: 'nearest' });
  }, [unfolded.pad]);

  return (
    <nav aria-label="Menu pads">
      {pads.map(({ key, title, entries }) => {
        // A tap on the open pad sets an empty key and so folds it; a tap on another replaces the
        // key. Either way the entry is cleared, since entry letters can repeat from pad to pad: a
        // kept "E" could unfold in the next one.
        const isOpen = key === unfolded.pad;
        return (
          <section key={key} ref={isOpen ? open : undefined}>
            <button
              type="button"
              aria-expanded={isOpen}
              aria-current={key === current || undefined}
              className={styles.pad}
              onClick={() => setUnfolded({ pad: isOpen ? '' : key, entry: '' })}
            >
              <b>{key}</b>
              <span>{title}</span>
              <Arrow />
            </button>
            {isOpen &&
              entries.map((entry, index) => (
                <Entry
                  key={entry.key}
                  entry={entry}
                  path={path}
                  ruled={Boolean(entry.group) && index > 0}
                  isOpen={entry.key === unfolded.entry}
                  onToggle={() =>
                    setUnfolded({ pad: key, entry: entry.key === unfolded.entry ? '' : entry.key })
                  }
                  onChoose={onChoose}
                />
              ))}
          </section>
        );
      })}
    </nav>
  );
}

interface EntryProps {
  entry: MenuEntry;
  path: string;
  /**
   * True for an entry that has a group, except the first of its pad, which has no entry above to
   * be parted from.
   */
  ruled: boolean;
  isOpen: boolean;
  onToggle: () => void;
  onChoose: () => void;
}

function Entry({ entry, path, ruled, isOpen, onToggle, onChoose }: EntryProps) {
  const { key, title, actions } = entry;
  const look = classNames(styles.row, ruled && styles.ruled);
  // Without actions there is nothing to unfold, so isOpen and onToggle go unused and the entry is
  // a link itself.
  if (!actions) return <EntryLink entry={entry} path={path} className={look} onChoose={onChoose} />;
  return (
    <>
      <button type="button" aria-expanded={isOpen} className={look} onClick={onToggle}>
        <b>{key}</b>
        <span>{title}</span>
        <Arrow />
      </button>
      {isOpen &&
        actions.map(action => (
          <EntryLink
            key={action.key}
            entry={action}
            path={path}
            className={classNames(styles.row, styles.action)}
            onChoose={onChoose}
          />
        ))}
    </>
  );
}

interface EntryLinkProps extends Pick<EntryProps, 'entry' | 'path' | 'onChoose'> {
  className: string | undefined;
}

/**
 * Serves entries and their actions alike. The link leads to what menuTarget makes of the entry,
 * but the mark for the current page compares the entry's plain address with the path.
 */
function EntryLink({ entry, path, className, onChoose }: EntryLinkProps) {
  return (
    <AddressLink
      to={menuTarget(entry)}
      via="menu"
      onFollow={onChoose}
      aria-current={entry.to === path ? 'page' : undefined}
      className={className}
    >
      <b>{entry.key}</b>
      <span>{entry.title}</span>
    </AddressLink>
  );
}

/**
 * Hidden from screen readers, as the button around it already tells its state by aria-expanded.
 */
function Arrow() {
  return (
    <span aria-hidden="true" className={styles.arrow}>
      ▸
    </span>
  );
}
