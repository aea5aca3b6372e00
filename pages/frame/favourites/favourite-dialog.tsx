/*
 * A dialog that adds a favourite to Home, changes one or removes it. The draft says what it was
 * opened for; the form turns that into texts when it mounts and works on those from then on.
 * Whether it adds or edits is looked up from the address at each render. Saving and removing both
 * write the whole list to the store and then close through `onClose`.
 */
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { SearchableSelect } from '~/kit/choose/searchable-select';
import { Button } from '~/kit/fields/button';
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '~/kit/fields/dialog';
import { Field } from '~/kit/fields/field';
import { TextField } from '~/kit/fields/text-field';
import { EntryForm, FieldRows } from '~/kit/form/entry-form';
import { isPlainEnter } from '~/kit/keyboard/key-event';
import { KeyHint } from '~/kit/keyboard/key-hint';
import { focusAndSelect } from '~/kit/keyboard/page-elements';
import type { MenuSearchItem } from '~/runtime/menu/menu-search';
import { saveHomeFavourites, useHomeFavourites } from './favourite-store';
import {
  favouriteScreenTitle,
  findFavourite,
  type HomeFavourite,
  upsertFavourite,
  withoutMenuCode,
} from './favourites';

/** What the dialog is opened for: a favourite, the screen in front of the user, or any screen of the menu. */
export type FavouriteDraft = { id: string } | { to: string; screen: string } | 'any screen';

interface FavouriteDialogProps {
  draft: FavouriteDraft | null;
  screens: readonly MenuSearchItem[];
  /** Called with the id of the favourite that was edited or made; without one when the dialog was cancelled. */
  onClose: (id?: string) => void;
}

export function FavouriteDialog({ draft, screens, onClose }: FavouriteDialogProps) {
  // The dialog keeps its fields while it fades out.
  const [shown, setShown] = useState(draft);
  // Setting state during the render makes React start again at once with the new draft, so the
  // fields of the previous one aren't painted first. The second pass finds both equal, which ends
  // it.
  if (draft && draft !== shown) setShown(draft);
  return (
    <Dialog open={draft !== null} onOpenChange={open => !open && onClose()}>
      <DialogContent showCloseButton={false}>
        {shown && <FavouriteForm draft={shown} screens={screens} onClose={onClose} />}
      </DialogContent>
    </Dialog>
  );
}

/**
 * What the form edits: a favourite without its id, which `upsertFavourite` keeps or makes.
 */
type Texts = Omit<HomeFavourite, 'id'>;

function FavouriteForm({ draft, screens, onClose }: FavouriteDialogProps & { draft: FavouriteDraft }) {
  const favourites = useHomeFavourites();
  const nameField = useRef<HTMLInputElement>(null);
  const noteField = useRef<HTMLInputElement>(null);
  // Fills the fields for an address. A favourite that is already there brings its own name and
  // note. Otherwise the name is the title without its menu code, cut to the 40 characters that the
  // field takes: `4K Ledger` is offered as `Ledger`.
  const textsOf = (to: string, screen: string): Texts => {
    const known = findFavourite(favourites, to);
    const title = favouriteScreenTitle(known ?? { to, screen }, screens);
    return {
      to,
      screen: title,
      name: known?.name ?? withoutMenuCode(title).slice(0, 40),
      description: known?.description ?? '',
    };
  };
  const [texts, setTexts] = useState((): Texts => {
    if (draft === 'any screen') return { to: '', screen: '', name: '', description: '' };
    if ('to' in draft) return textsOf(draft.to, draft.screen);
    const known = favourites.find(({ id }) => id === draft.id);
    return textsOf(known?.to ?? '', known?.screen ?? '');
  });
  const { to, screen, name, description } = texts;
  // Found by address and not by the draft's id, so choosing a screen that is a favourite already
  // turns adding into editing: the heading changes and the button for removing appears.
  const edited = findFavourite(favourites, to);

  useEffect(() => {
    // For any screen the choice of the screen comes first, so the focus is left alone until
    // `choose` moves it to the name.
    if (draft !== 'any screen' && nameField.current) focusAndSelect(nameField.current);
  }, [draft]);
  const choose = (title: string) => {
    // The options carry titles, not addresses, so the address is looked up again by title; of
    // equal titles the first counts. This replaces a name and note typed before.
    setTexts(textsOf(screens.find(item => item.title === title)?.to ?? '', title));
    // The new texts aren't in the field yet at this point. A frame later they are, and the offered
    // name is selected for typing over.
    requestAnimationFrame(() => nameField.current && focusAndSelect(nameField.current));
  };
  // Enter in the name goes on to the note. Without `preventDefault` the key would keep its usual
  // effect in a text field, which is to submit the form.
  const goToNote = (event: KeyboardEvent) => {
    if (!isPlainEnter(event) || !noteField.current) return;
    event.preventDefault();
    focusAndSelect(noteField.current);
  };
  const save = async () => {
    // With an id the entry keeps its place in the list; without one it is added at the end. A
    // screen without a title is kept under the name, the same substitute that reading the stored
    // list uses.
    const next = upsertFavourite(favourites, edited?.id, { ...texts, screen: screen || name });
    saveHomeFavourites(next);
    // A new favourite gets its id inside `upsertFavourite`, so it is found again by address to
    // tell the caller which row to focus.
    onClose(findFavourite(next, to)?.id);
  };
  const remove = () => {
    // Comparing objects is enough, since `edited` was found in this same list during this render.
    saveHomeFavourites(favourites.filter(favourite => favourite !== edited));
    onClose();
  };
  return (
    <>
      <DialogHeader>
        <DialogTitle>{edited ? 'Favourite on Home' : 'Add to Home'}</DialogTitle>
      </DialogHeader>
      <EntryForm
        onSave={save}
        actions={
          <>
            <Button onClick={() => onClose()}>
              Cancel <KeyHint job="back" />
            </Button>
            {edited && <Button onClick={remove}>Remove from Home</Button>}
          </>
        }
      >
        <FieldRows>
          <Field label="Screen">
            {draft === 'any screen' ? (
              <SearchableSelect
                required
                placeholder="Choose a screen"
                searchPlaceholder="Find a screen or menu code…"
                value={screen}
                options={screens
                  .filter(item => item.to !== '/')
                  .map(({ title }) => ({ value: title, label: title }))}
                onValueChange={choose}
              />
            ) : (
              <span>{screen}</span>
            )}
          </Field>
          <TextField
            ref={nameField}
            name="name"
            label="Name"
            required
            pattern=".*\S.*"
            maxLength={40}
            value={name}
            onChange={event => setTexts({ ...texts, name: event.target.value })}
            onKeyDown={goToNote}
          />
          <TextField
            ref={noteField}
            name="description"
            label="Note"
            maxLength={80}
            placeholder="What it is for (optional)"
            value={description}
            onChange={event => setTexts({ ...texts, description: event.target.value })}
          />
        </FieldRows>
      </EntryForm>
    </>
  );
}
