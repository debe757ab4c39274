import type Quill from 'quill/core';
import { Delta } from 'quill/core';
import { insertImage } from './noteCommands';
import { rememberedSelection } from './noteEditorHelpers';
import { readNoteHtml } from './noteHtml';

/** Stores a picture; nothing when it could not be stored, of which the person has been told. */
export type UploadImage = (file: File) => Promise<string | undefined>;

const DATA_IMAGE = /^data:image\/(png|jpe?g|gif|webp);base64,(.*)$/is;
/** Other programs name pictures that lie in their own files. Nobody could see those. */
const FOREIGN_IMAGE = /^(?:file|cid|blob):/i;

/** The page may not request such addresses, so they are read by hand. */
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

/** Spreadsheets and text programs give a picture of their text along with it: then the text is meant. */
function imagesOf(data: DataTransfer | null): File[] {
  const html = data?.getData('text/html');
  if (html && new DOMParser().parseFromString(html, 'text/html').body.textContent?.trim()) return [];
  return [...(data?.files ?? [])].filter(({ type }) => type.startsWith('image/'));
}

/**
 * Pictures that are pasted or dropped go to the server and then into the text, one after the other, each to where it was
 * put. `keepLate` takes the text of a note that was left before one came: as it was, and with the picture.
 */
export function installPastedImageUpload(
  editor: Quill,
  upload: UploadImage,
  keepLate: (base: string, html: string) => void,
): (files: readonly File[]) => void {
  /** Of the pictures that are on their way, in their order. */
  const places: Array<{ index: number }> = [];
  editor.on('text-change', (delta) => {
    for (const place of places) place.index = delta.transformPosition(place.index, true);
  });

  function insert(place: { index: number }, address: string): void {
    const isLeft = !editor.root.isConnected;
    const base = isLeft ? readNoteHtml(editor) : '';
    const index = Math.min(place.index, editor.getLength() - 1);
    const next = places.filter((other) => other.index === place.index);
    // A step of its own to undo, however soon it comes after words.
    editor.history.cutoff();
    insertImage(editor, index, address);
    editor.history.cutoff();
    for (const other of next) other.index += 1;
    if (isLeft) keepLate(base, readNoteHtml(editor));
  }

  let last = Promise.resolve();
  const add = (files: readonly File[]) => {
    for (const file of files) {
      // By then the text around it has been pasted.
      const place = Promise.resolve().then(() => {
        const begun = { index: rememberedSelection(editor).index };
        places.push(begun);
        return begun;
      });
      last = last.then(async () => {
        const address = await upload(file);
        const begun = await place;
        places.splice(places.indexOf(begun), 1);
        if (address) insert(begun, address);
      });
    }
  };
  editor.clipboard.addMatcher('img', (node, delta) => {
    const address = (node as HTMLImageElement).getAttribute('src') ?? '';
    const file = fileOfDataAddress(address);
    if (file) add([file]);
    return file || FOREIGN_IMAGE.test(address) ? new Delta() : delta;
  });
  const take = (event: ClipboardEvent | DragEvent) => {
    const files = imagesOf('clipboardData' in event ? event.clipboardData : event.dataTransfer);
    if (files.length === 0 || !editor.isEnabled()) return;
    event.preventDefault();
    event.stopPropagation();
    add(files);
  };
  editor.root.addEventListener('paste', take, true);
  editor.root.addEventListener('drop', take, true);
  return add;
}
