import { groupBy } from '@zarvo/values/group-by';
import { thisDevice } from '~/runtime/appearance/input-mode';

/** Enter is always the key: helps say "type" where something is to be entered. */
const KEY =
  /[↑↓←→⌘⌥⌃⇧]|\b(F\d{1,2}|Enter|Esc|Escape|Tab|Space|Ctrl|Alt|Shift|(arrow|menu|save) keys?|arrows|\d [A-Z])\b/;
const REMARK = /\s*\([^()]*\)/g;
/** What follows a short form, such as "Mfg. and Exp.", has no capital and begins no sentence. */
const SENTENCE = /\S.*?(?:[.!?][”"]?(?=\s+[“"A-Z])\s*|$)/gs;
const LEFT_OUT = '\0';

/**
 * Leaves out of a help, for whoever taps, each sentence and each remark in brackets that names a key. Only what is drawn
 * knows whole sentences: helps are made of parts, with links and key caps among them.
 */
export function leaveOutKeys(help: HTMLElement): void {
  const texts = document.createTreeWalker(help, NodeFilter.SHOW_TEXT);
  const parts: Text[] = [];
  while (texts.nextNode()) if (texts.currentNode instanceof Text) parts.push(texts.currentNode);
  for (const paragraph of groupBy(parts, part => part.parentElement?.closest('p, li') ?? help).values()) {
    const kept = markKeys(paragraph.map(part => part.data).join(''));
    let from = 0;
    for (const part of paragraph) {
      const to = from + part.length;
      part.data = kept.slice(from, to).replaceAll(LEFT_OUT, '').replaceAll('this computer', thisDevice());
      hideEmpty(part.parentElement, help);
      from = to;
    }
  }
}

/** The text with as many marks in place of what names keys. */
function markKeys(text: string): string {
  const mark = (part: string) => (KEY.test(part) ? LEFT_OUT.repeat(part.length) : part);
  return text.replace(REMARK, mark).replace(SENTENCE, mark);
}

function hideEmpty(element: HTMLElement | null, help: HTMLElement): void {
  if (!element || element === help || element.textContent?.trim()) return;
  element.hidden = true;
  hideEmpty(element.parentElement, help);
}
