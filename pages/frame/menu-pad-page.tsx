/*
 * Shows one pad of the menu as a screen: a header with help, and a list of links with the actions
 * of an entry beside it. The pads come from useMenu, and either the key or `select` decides which
 * of them is shown. A letter typed on the page leads to the address of its entry, or, where the
 * entry has actions, sends the event that makes the menu bar open its popup at that entry.
 */
import { useRouter } from '@tanstack/react-router';
import type { ReactNode } from 'react';
import { letterShortcutProps } from '~/kit/keyboard/key-hint';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { classNames } from '~/kit/theme/class-names';
import { type MenuEntry, type MenuPad, VIEW_MODIFY_TITLE } from '~/runtime/menu/menu-pad';
import { menuTarget } from '~/runtime/menu/menu-search';
import { PageTitle } from '~/runtime/page-title';
import { AddressLink, openAddress } from './address-link';
import { useMenu } from './menu/menu';
import { padKeyText } from './menu/menu-bar';
import { openMenu } from './menu/open-menu';
import styles from './menu-pad-page.module.css';
import { usePageLetters } from './window-keys';

/** What lists say for long names of actions, where there is little room. */
const SHORT_TITLES: Record<string, string> = { 'New Entries': 'New', [VIEW_MODIFY_TITLE]: 'List' };

interface MenuPadPageProps {
  padKey: string;
  title: string;
  /** Picks or makes another pad than the one with the key. */
  select?: (pads: readonly MenuPad[]) => MenuPad | undefined;
  help?: ReactNode;
  /** What stands beside the list. */
  aside?: ReactNode;
}

/** One of the menus as a screen of its own, opened by the same letters. */
export function MenuPadPage({ padKey, title, select, help, aside }: MenuPadPageProps) {
  const router = useRouter();
  const { pads } = useMenu();
  // `select` wins over the key when both are given. The key is still needed then, for the help
  // text and for openMenu.
  const pad = select ? select(pads) : pads.find(({ key }) => key === padKey);
  // Answers true only when the letter belongs to an entry. Without a pad no letter matches, so
  // this hook can run ahead of the early return below.
  usePageLetters(letter => {
    const entry = pad?.entries.find(({ key }) => key === letter);
    if (!entry) return false;
    // The listener in useMenuPlace looks up both keys in the bar's own pads. An entry key that it
    // doesn't find there opens the pad at its first entry, without a submenu.
    if (entry.actions) openMenu(padKey, entry.key);
    else openAddress(router, menuTarget(entry), 'menu');
    return true;
  });
  if (!pad) return null;
  return (
    <>
      <PageTitle title={title} />
      <WorkbenchHeader
        title={title}
        help={
          <>
            {help}
            <p>
              Press the letter of an entry. A document entry opens N New Entries or M its list, where saved
              entries are opened, edited, deleted and printed. {padKeyText(padKey)} opens the menu from any
              screen.
            </p>
          </>
        }
      />
      <div className={styles.page}>
        <nav aria-label={title} className={styles.entries}>
          {pad.entries.map((entry, index) => (
            <div key={entry.key} className={classNames(styles.line, entry.group && styles.ruled)}>
              <AddressLink
                to={menuTarget(entry)}
                via="menu"
                data-autofocus={index === 0 ? '' : undefined}
                className={styles.entry}
                {...letterShortcutProps(entry.key)}
                data-shortcut-label={entry.title}
              >
                <b>{entry.key}</b> {entry.title}
              </AddressLink>
              {entry.actions && <Actions actions={entry.actions} />}
            </div>
          ))}
        </nav>
        {aside}
      </div>
    </>
  );
}

/**
 * Both the full and the short title are rendered, and the style sheet has a class for each. The
 * aria-label gives the link one name, so that the two texts are not read out together.
 */
function Actions({ actions }: { actions: readonly MenuEntry[] }) {
  return (
    <span className={styles.actions}>
      {actions.map(action => (
        <AddressLink key={action.key} to={menuTarget(action)} via="menu" aria-label={action.title}>
          <b>{action.key}</b> <span className={styles.full}>{action.title}</span>
          <span className={styles.short}>{SHORT_TITLES[action.title] ?? action.title}</span>
        </AddressLink>
      ))}
    </span>
  );
}
