import { useNavigate, useRouter } from '@tanstack/react-router';
import type { TechnicalName } from '@zarvo/native-contract/books/item-names/item-names';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import type { StockGroup } from '@zarvo/native-contract/books/stock-groups/stock-groups';
import { compactCode, normalizeStockName } from '@zarvo/values/item-name';
import { useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useFirstStepState } from '~/frame/first-steps';
import { useOpenAdded } from '~/frame/open-added';
import { ToolButton } from '~/kit/document/tool-button';
import { editGridKeys } from '~/kit/edit-grid/edit-grid-keys';
import { useDoubts } from '~/kit/form/doubts';
import { usePausedFields } from '~/kit/form/paused-fields';
import { readFocusContext, useFocusIs } from '~/kit/keyboard/focus-context';
import { type FocusRule, focusWhen } from '~/kit/keyboard/focus-rules';
import { typeAheadOf } from '~/kit/keyboard/keys-ahead';
import { focusAndSelect } from '~/kit/keyboard/page-elements';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { focusMainStart } from '~/kit/keyboard/screen-start';
import { holdNextRecord, useJustAdded } from '~/kit/keyboard/typed-on';
import { KeyLegend } from '~/kit/legend/key-legend';
import { useEditsUntilSaved } from '~/kit/question/unsaved-edits';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { loseNextRecord } from '~/kit/toast/tell-not-taken';
import { toast } from '~/kit/toast/toast';
import { unsavedMessage } from '~/runtime/books/api-error';
import { returnToEntry, useEntryReturn } from '~/runtime/navigation/entry-return';
import { returnToRegister } from '~/runtime/navigation/register-return';
import { PageTitle } from '~/runtime/page-title';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { CurrentPacking } from './current-packing';
import { type FormMessage, FormStatus } from './form-status';
import { GroupFields } from './group-fields';
import { GROUP_HELP } from './group-help';
import {
  type GroupFormProblem,
  type GroupFormValues,
  type GroupLists,
  LONGEST_GROUP_NAME,
  validateStockGroup,
} from './model';
import { askPackingDoubts, repackedRows } from './packing-doubts';
import { PackingGrid } from './packing-grid';
import { PackingTools } from './packing-tools';
import styles from './screen.module.css';
import { twinDoubts } from './twins';
import { useGroupForm } from './use-group-form';

interface GroupEditorProps extends GroupLists {
  /** The group that is edited; missing for a new one. */
  group: StockGroup | undefined;
  /** The packing to begin at. */
  item: string;
  items: readonly StockItem[];
  technicalNames: readonly TechnicalName[];
}

const NO_PROBLEMS: readonly GroupFormProblem[] = [];

export function GroupEditor(props: GroupEditorProps) {
  const { group, item, items, packings, categories, technicalNames } = props;
  const router = useRouter();
  const navigate = useNavigate();
  const readOnly = isReadOnlyRuntime(useRuntime());
  const entryReturn = useEntryReturn();
  const entry = group ? undefined : entryReturn;
  const isFirstStep = useFirstStepState() === 'item' && !group;
  const openAdded = useOpenAdded('item');
  const isJustAdded = useJustAdded();

  const [onlyCategory, ...otherCategories] = categories.sold;
  const [start] = useState({
    name: (entry?.name ?? '').toUpperCase().slice(0, LONGEST_GROUP_NAME),
    category: entry?.category ?? (otherCategories.length ? '' : (onlyCategory?.id ?? '')),
  });
  const form = useGroupForm(group, items, props, start);
  const { values, rows, isDirty } = form;
  const name = normalizeStockName(values.name);

  const fields = useRef<HTMLFormElement>(null);
  const grid = useRef<HTMLDivElement>(null);
  const addPacking = useRef<() => void>(null);
  const [saving, setSaving] = useState(false);
  /** A cell holds a text that its row doesn't have yet. */
  const [typing, setTyping] = useState(false);
  const { newDoubts, isUnread } = useDoubts();
  const [message, setMessage] = useState<FormMessage | null>(null);
  const [problems, setProblems] = useState(NO_PROBLEMS);
  const [currentKey, setCurrentKey] = useState('');
  /** The id of the packing under the cursor. A save may have given another key to its row. */
  const [savedPacking, setSavedPacking] = useState('');
  /** The packing that the grid is sent to. */
  const [wantedKey, setWantedKey] = useState(item);
  const current = rows.find(({ key }) => key === currentKey) ?? rows[0];
  const beginsInGrid = item !== '' && rows.some(({ key }) => key === item);

  const goOn = useEditsUntilSaved(form.isTouched || saving, { saving });
  usePausedFields(readOnly, saving);
  // The lists may have come after the screen had looked for its first field, so it looks again.
  useEffect(focusMainStart, []);

  const refuse = (text: string) => setMessage({ text, isError: true });
  const beginChange = () => {
    setMessage(null);
    setProblems(NO_PROBLEMS);
    setWantedKey('');
    setSavedPacking('');
  };
  const changeValues = (changes: Partial<GroupFormValues>) => {
    if (saving) return;
    beginChange();
    form.changeValues(changes);
  };

  const showProblems = (found: readonly GroupFormProblem[]) => {
    setMessage(null);
    setProblems(found);
    const [first] = found;
    // Nothing was added, so the key for the next record must not begin one. Where only the packings are missing, that
    // key adds them.
    if (!group && (first?.field || first?.row)) holdNextRecord();
    const field = first?.field && fields.current?.elements.namedItem(first.field);
    if (field instanceof HTMLElement) return focusAndSelect(field);
    setWantedKey(first?.row ?? '');
    grid.current?.focus();
  };
  const save = async () => {
    const element = fields.current;
    if (readOnly || saving || !isDirty || !element || isUnread(form.typed)) return;
    // A cell whose text was refused is still being edited.
    const refusedCell = grid.current?.querySelector<HTMLElement>('[aria-invalid=true]');
    if (refusedCell) return refusedCell.focus();
    const found = validateStockGroup(form, props);
    if (found.length > 0) return showProblems(found);
    const repacked = repackedRows(rows);
    if (repacked.length) setSaving(true);
    const doubts = [
      ...twinDoubts(form, items, group?.id),
      ...(repacked.length ? await askPackingDoubts(repacked) : []),
    ];
    // What is doubted takes the focus, and only what isn't disabled can.
    if (repacked.length) flushSync(() => setSaving(false));
    const open = newDoubts(
      doubts.map(({ message }) => message),
      form.typed,
    );
    if (open.length > 0) return showProblems(doubts.filter(({ message }) => open.includes(message)));
    beginChange();
    setSaving(true);
    try {
      let open: unknown;
      if (group) {
        await form.save(element);
        setSavedPacking(compactCode(current?.packing_label ?? ''));
        const isUnsold = categories.isNeeded && !values.category;
        setMessage({
          text: `${name} saved.${isUnsold ? ' No bill offers it until it has a category.' : ''}`,
        });
      } else {
        open = await typeAheadOf(async () => {
          const id = await form.save(element);
          toast.success(`${name} saved.`);
          return () => openAdded(entry, { group: id }, { href: `/stock/groups/${id}`, replace: true });
        }, loseNextRecord);
      }
      await goOn(open);
    } catch (error) {
      if (!group) holdNextRecord();
      refuse(unsavedMessage(error));
    }
    setSaving(false);
  };
  const leave = () => {
    if (entry) returnToEntry(router, entry);
    else if (!group || !returnToRegister(router, group.id)) {
      void navigate({ to: '/stock/groups', search: { at: group?.id ?? '' } });
    }
  };

  /**
   * Whether the key for a new record begins the next product. It does so outside the fields and packings of a saved
   * one.
   */
  const beginsNext: FocusRule = context => group !== undefined && focusWhen.outsideForm(context);
  const addLabel = useFocusIs(beginsNext) ? 'New product' : 'Add packing';
  const add = () => {
    if (!beginsNext(readFocusContext())) addPacking.current?.();
    else void navigate({ to: '/stock/groups/$groupId', params: { groupId: 'new' } });
  };

  const backLabel = entry ? 'Back to bill' : 'Group list';
  useScreenKeys({
    save: readOnly ? undefined : { run: () => void save(), enabled: isDirty && !saving },
    new: readOnly ? undefined : { run: add, label: addLabel },
    back: { run: leave, label: backLabel, when: focusWhen.outsideFields },
  });

  const newTitle = isFirstStep ? 'New product' : 'New group';
  return (
    <>
      <PageTitle title={group ? name : newTitle} />
      <WorkbenchHeader title={group ? `Group ${name}` : newTitle} help={GROUP_HELP}>
        <PackingTools
          groupId={group?.id ?? ''}
          item={current?.saved}
          items={items}
          technicalName={normalizeStockName(values.technical_name)}
          isDirty={isDirty || typing}
          readOnly={readOnly}
          onRefuse={refuse}
          onGoTo={setWantedKey}
        />
        <ToolButton job="back" label={backLabel} onClick={leave} />
        {!readOnly && (
          <ToolButton
            job="save"
            label={saving ? 'Saving…' : 'Save'}
            look="primary"
            disabled={!isDirty || saving}
            onClick={() => void save()}
          />
        )}
      </WorkbenchHeader>
      <GroupFields
        formRef={fields}
        values={values}
        onChange={changeValues}
        problems={problems}
        readOnly={readOnly}
        nameLabel={isFirstStep ? 'Product name' : 'Group name'}
        begins={!beginsInGrid && !isJustAdded}
        onEnd={() => grid.current}
        needsCategory={!group && categories.isNeeded}
        categories={categories}
        rates={props.rates}
        technicalNames={technicalNames}
      />
      <PackingGrid
        groupName={values.name}
        packings={packings}
        rows={rows}
        problems={problems}
        readOnly={readOnly || saving}
        onRowsChange={changed => {
          beginChange();
          form.changeRows(changed);
        }}
        onAdd={() => {
          beginChange();
          form.addRow();
        }}
        onRemove={row => {
          beginChange();
          form.removeNewRow(row);
        }}
        onTyping={setTyping}
        onRefuse={refuse}
        onSave={() => void save()}
        gridRef={grid}
        addRef={addPacking}
        autoFocus={beginsInGrid}
        activeKey={wantedKey}
        savedKey={rows.find(row => savedPacking && compactCode(row.packing_label) === savedPacking)?.key}
        onActiveChange={row => setCurrentKey(row?.key ?? '')}
      />
      <div className={styles.foot}>
        <CurrentPacking row={current} groupName={name} gstRate={values.gst_rate} />
        <FormStatus
          count={rows.filter(({ deleted }) => !deleted).length}
          message={message}
          problems={problems}
          isDirty={isDirty}
          readOnly={readOnly}
        />
      </div>
      <KeyLegend
        keys={[
          ...editGridKeys({ readOnly, add: addLabel, remove: 'Delete / keep', back: backLabel }),
          'list',
        ]}
      />
    </>
  );
}
