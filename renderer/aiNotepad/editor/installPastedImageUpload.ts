import type Quill from 'quill/core';
import { Delta } from 'quill/core';
import controls from '../../foundation/controls/controls.module.css';
import { finishPaste } from './longPaste';
import styles from './NoteEditor.module.css';
import { insertImage } from './noteCommands';
import { rememberedSelection } from './noteEditorHelpers';
import { lettersIn, readNoteHtml } from './noteHtml';

/** Uploads an image and returns its address. Undefined when it failed and the user has seen an error message. */
export type UploadImage = (file: File) => Promise<string | undefined>;

const DATA_IMAGE = /^data:image\/(png|jpe?g|gif|webp);base64,(.*)$/is;
/** Addresses that only work inside the program from which the image was copied. */
const FOREIGN_IMAGE = /^(?:file|cid|blob):/i;

/** Marks the position of an image in pasted text. A private-use character, which ordinary texts don't contain. */
const IMAGE_MARK = '\uE0F5';

/** Removes the first `IMAGE_MARK` from the text and returns its position. Returns -1 if there is none. */
function takeImageMark(editor: Quill): number {
  const index = lettersIn(editor).indexOf(IMAGE_MARK);
  if (index >= 0) editor.deleteText(index, 1, 'api');
  return index;
}

/** Decodes the image by hand, because the page isn't allowed to fetch data URLs. Null for other addresses. */
function fileOfDataAddress(address: string): File | null {
  const [, kind = '', content = ''] = DATA_IMAGE.exec(address) ?? [];
  if (!kind) return null;
  const type = kind.toLowerCase();
  try {
    const bytes = Uint8Array.from(atob(content.replace(/\s/g, '')), (letter) => letter.charCodeAt(0));
    return new File([bytes], `pasted-image.${type.startsWith('jp') ? 'jpg' : type}`, { type: `image/${type}` });
  } catch {
    return null;
  }
}

/**
 * Returns the pasted or dropped images. Empty when there is text too, because spreadsheets and word processors add an
 * image of the copied text.
 */
function imagesOf(data: DataTransfer | null): File[] {
  const html = data?.getData('text/html');
  if (html && new DOMParser().parseFromString(html, 'text/html').body.textContent?.trim()) return [];
  return [...(data?.files ?? [])].filter(({ type }) => type.startsWith('image/'));
}

/** Shows a spinner in the margin beside the line at `index`. Without it, users would paste a large image again. */
function addSpinner(editor: Quill, index: number): HTMLElement {
  const { top = 0, height = 0 } = editor.getBounds(index) ?? {};
  const spinner = editor.addContainer(document.createElement('span'));
  spinner.className = `${controls.spinner} ${styles.uploading}`;
  spinner.style.top = `${top + height / 2}px`;
  return spinner;
}

/**
 * Uploads pasted and dropped images, and inserts each where it was pasted. If the user has left the note by then,
 * `keepLate` receives the note's old and new HTML. Returns a function that adds images from the file dialog.
 */
export function installPastedImageUpload(
  editor: Quill,
  upload: UploadImage,
  keepLate: (base: string, html: string) => void,
): (files: readonly File[]) => void {
  /** Positions in the text at which images will be inserted after their upload. */
  const places: Array<{ index: number }> = [];
  editor.on('text-change', (delta) => {
    for (const place of places) place.index = delta.transformPosition(place.index, true);
  });

  function insert(place: { index: number }, address: string): void {
    const isLeft = !editor.root.isConnected;
    const base = isLeft ? readNoteHtml(editor) : '';
    const index = Math.min(place.index, editor.getLength() - 1);
    // After the user has left the note, `text-change` no longer moves the places behind this one.
    const next = places.filter(({ index: other }) => other === place.index || (isLeft && other > place.index));
    // Makes the image an undo step of its own, even right after typing.
    editor.history.cutoff();
    insertImage(editor, index, address);
    editor.history.cutoff();
    for (const other of next) other.index += 1;
    if (isLeft) keepLate(base, readNoteHtml(editor));
  }

  let last = Promise.resolve();
  const add = (files: readonly File[]) => {
    for (const file of files) {
      // Waits until the text around the image has been pasted.
      const place = Promise.resolve().then(() => {
        // The image may be in the part of a long text that is still missing.
        finishPaste(editor);
        const marked = takeImageMark(editor);
        const begun = { index: marked >= 0 ? marked : rememberedSelection(editor).index };
        places.push(begun);
        return begun;
      });
      const spinner = place.then(({ index }) => addSpinner(editor, index));
      last = last.then(async () => {
        const address = await upload(file);
        const begun = await place;
        (await spinner).remove();
        places.splice(places.indexOf(begun), 1);
        if (address) insert(begun, address);
      });
    }
  };
  editor.clipboard.addMatcher('img', (node, delta) => {
    const address = (node as HTMLImageElement).getAttribute('src') ?? '';
    const file = fileOfDataAddress(address);
    if (file) add([file]);
    if (file) return new Delta().insert(IMAGE_MARK);
    return FOREIGN_IMAGE.test(address) ? new Delta() : delta;
  });
  const take = (event: ClipboardEvent | DragEvent) => {
    const files = imagesOf('clipboardData' in event ? event.clipboardData : event.dataTransfer);
    if (files.length === 0 || !editor.isEnabled()) return;
    event.preventDefault();
    event.stopPropagation();
    // Otherwise, a dropped image would appear at the cursor, which may be far away.
    const point = 'clientX' in event && document.caretPositionFromPoint(event.clientX, event.clientY);
    if (point) getSelection()?.collapse(point.offsetNode, point.offset);
    add(files);
  };
  editor.root.addEventListener('paste', take, true);
  editor.root.addEventListener('drop', take, true);
  return add;
}
