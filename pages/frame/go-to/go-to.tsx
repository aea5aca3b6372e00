import { useState } from 'react';
import { isGoToKey, isTypingTarget } from '~/kit/choose/go-to';
import { Button } from '~/kit/fields/button';
import { SearchIcon } from '~/kit/fields/icons';
import { KeyHint, shortcutProps } from '~/kit/keyboard/key-hint';
import { isPopupOpen } from '~/kit/keyboard/page-elements';
import { LaterPart, useLaterPart } from '~/runtime/later-part';
import type { MenuSearchItem } from '~/runtime/menu/menu-search';
import { useWindowKey } from '../window-keys';
import styles from './go-to.module.css';
import type { GoToState } from './go-to-dialog';

const goToDialog = new LaterPart(async () => (await import('./go-to-dialog')).GoToDialog);

/** The button and the key that lead to any screen by its name. */
export function GoTo({ entries }: { entries: readonly MenuSearchItem[] }) {
  /** "chosen": the screen that was chosen gets the focus. Otherwise it goes back to where the user was. */
  const [state, setState] = useState<GoToState>('closed');
  const GoToDialog = useLaterPart(goToDialog);
  const show = () => setState('open');
  useWindowKey(event => {
    if (!isGoToKey(event, isTypingTarget(event.target), isPopupOpen())) return;
    event.preventDefault();
    show();
  });
  return (
    <>
      <Button look="quiet" size="small" className={styles.opener} onClick={show} {...shortcutProps('goTo')}>
        <SearchIcon />
        <span className={styles.label}>Go to</span>
        <span className={styles.key}>
          <KeyHint job="goTo" />
        </span>
      </Button>
      {GoToDialog && <GoToDialog entries={entries} state={state} onStateChange={setState} />}
    </>
  );
}
