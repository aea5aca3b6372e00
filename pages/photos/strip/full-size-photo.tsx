/*
 * Shows one photo of the list in a dialog at its own pixel size, in an area that scrolls. The
 * parent holds the position and whether the dialog is open; keys and buttons only ask it for a
 * step through `move`.
 */
import { Button } from '~/kit/fields/button';
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '~/kit/fields/dialog';
import { moveByKey, type PhotoPlace } from './photo-view';
import styles from './strip.module.css';

interface FullSizePhotoProps extends PhotoPlace {
  open: boolean;
  onClose: () => void;
}

/** A photo as large as it was sent, for small print. */
export function FullSizePhoto({ photos, position, what, move, open, onClose }: FullSizePhotoProps) {
  // Undefined when the position is outside the list, as with an empty one; the dialog then shows
  // no picture.
  const photo = photos[position];
  const name = `Photo ${position + 1} of the ${what}, full size`;
  // Dividing by `devicePixelRatio` gives each photo pixel one screen pixel: 3,000 pixels at a
  // ratio of 3 become 1,000 CSS pixels.
  return (
    <Dialog open={open} onOpenChange={next => next || onClose()}>
      <DialogContent className={styles.dialog} onKeyDown={event => moveByKey(event, move)}>
        <DialogHeader>
          <DialogTitle>
            Photo {position + 1} of {photos.length}
          </DialogTitle>
        </DialogHeader>
        {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it */}
        <div className={styles.fullSize} tabIndex={0}>
          {photo && <img src={photo.url} alt={name} style={{ width: photo.width / devicePixelRatio }} />}
        </div>
        {photos.length > 1 && (
          <DialogFooter>
            <Button onClick={() => move(-1)}>Previous</Button>
            <Button onClick={() => move(1)}>Next</Button>
          </DialogFooter>
        )}
      </DialogContent>
    </Dialog>
  );
}
