/*
 * Gives the current packing its further actions: alternatives, merging, opening stock and the
 * stock ledger. The buttons and the screen keys run the same functions, so both meet the same
 * refusals. Each dialog is driven by a state that holds its item, with null while there is none.
 * Both dialogs end in openItem, which either moves within this group or navigates to another.
 */
import { Link, useNavigate } from '@tanstack/react-router';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { useState } from 'react';
import { ToolButton } from '~/kit/document/tool-button';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { toast } from '~/kit/toast/toast';
import { keyText } from '~/runtime/keyboard/key-text';
import { AlternativesDialog } from '../alternatives-dialog';
import { ItemMergeDialog } from './item-merge-dialog';

interface PackingToolsProps {
  /** The group's id; empty for a new one. */
  groupId: string;
  /** The saved item of the current packing. */
  item: StockItem | undefined;
  items: readonly StockItem[];
  technicalName: string;
  isDirty: boolean;
  readOnly: boolean;
  onRefuse: (sentence: string) => void;
  /** Goes to an item of this group. */
  onGoTo: (itemId: string) => void;
}

/** What else can be done with the current packing: buttons of the heading, with their keys and dialogs. */
export function PackingTools(props: PackingToolsProps) {
  const { groupId, item, items, technicalName, isDirty, readOnly, onRefuse, onGoTo } = props;
  const navigate = useNavigate();
  // The item is kept as it was when the dialog was asked for, so the dialog doesn't switch when
  // another packing becomes current.
  const [merging, setMerging] = useState<StockItem | null>(null);
  const [replaced, setReplaced] = useState<StockItem | null>(null);

  const openItem = (id: string) => {
    // An id that isn't among the items is taken to be in this group, and onGoTo gets it.
    const group = items.find(other => other.id === id)?.group ?? groupId;
    // Moving within the group doesn't navigate from here, so unsaved changes are no hindrance;
    // only another group needs them settled first.
    if (group === groupId) onGoTo(id);
    else if (isDirty) {
      onRefuse(`Save (${keyText('save')}) or discard the changes before opening another group.`);
    } else void navigate({ to: '/stock/groups/$groupId', params: { groupId: group }, search: { item: id } });
  };
  const openAlternatives = () => setReplaced(item ?? null);
  const openMerge = () => {
    // Asked before the dialog opens: with unsaved changes, openItem would refuse to go to a target
    // in another group after the merge was already done.
    if (isDirty) onRefuse('Save or discard the changes before merging an item.');
    else setMerging(item ?? null);
  };
  const openOpeningStock = () => {
    // The key works without a saved item, though the button is hidden then, so this case needs its
    // own answer. It must come first, as the navigation below reads item.id.
    if (!item) onRefuse('Save the packing before entering its opening stock.');
    else if (isDirty) {
      onRefuse(`Save (${keyText('save')}) or discard the changes before going to the opening stock.`);
    } else void navigate({ to: '/stock/opening-stock', search: { product: item.id, group: groupId } });
  };

  // Shared by the key and the button, so that neither offers a merge that the other withholds.
  const canMerge = !readOnly && item !== undefined;
  // The first two keys are off without a saved item, while openingStock stays on and explains
  // itself through onRefuse.
  useScreenKeys({
    alternatives: { run: openAlternatives, enabled: item !== undefined },
    mergeItem: { run: openMerge, enabled: canMerge, when: focusWhen.anywhere },
    openingStock: openOpeningStock,
  });

  return (
    <>
      {item && (
        <>
          <ToolButton job="alternatives" label="Alternatives" onClick={openAlternatives} />
          {canMerge && <ToolButton job="mergeItem" label="Merge into…" onClick={openMerge} />}
          <ToolButton job="openingStock" label="Opening stock" onClick={openOpeningStock} />
          <Link
            to="/reports/stock-reports/ledger"
            search={{ item: item.id, item_name: item.name }}
            className={toolbarButtonClass()}
          >
            Stock ledger
          </Link>
        </>
      )}
      <AlternativesDialog
        item={replaced?.id ?? ''}
        name={replaced?.name ?? ''}
        technicalName={technicalName}
        chooseLabel="open its group"
        onChoose={({ id }) => {
          // Closed first, so the dialog is gone even where openItem only refuses because of
          // unsaved changes.
          setReplaced(null);
          openItem(id);
        }}
        onClose={() => setReplaced(null)}
      />
      <ItemMergeDialog
        item={merging}
        items={items}
        onMerged={({ from_name, into_name, into }) => {
          setMerging(null);
          toast.success(`${from_name} merged into ${into_name}.`);
          openItem(into);
        }}
        onClose={() => setMerging(null)}
      />
    </>
  );
}
