import type Quill from 'quill/core';
import { Delta } from 'quill/core';
import { insertImage } from './noteCommands';

/** Stores a picture; nothing when it could not be stored, of which the person has been told. */
export type UploadImage = (file: File) => Promise<string | undefined>;

const DATA_IMAGE = /^data:image\/(png|jpe?g|gif|webp);base64,(.*)$/is;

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

const imagesOf = (data: DataTransfer | null) =>
  [...(data?.files ?? [])].filter(({ type }) => type.startsWith('image/'));

/** Pictures that are pasted or dropped go to the server and into the text, one after the other. */
export function installPastedImageUpload(editor: Quill, upload: UploadImage): (files: readonly File[]) => void {
  let last = Promise.resolve();
  const add = (files: readonly File[]) => {
    for (const file of files) {
      last = last.then(async () => {
        const address = await upload(file);
        // The note may have been left meanwhile.
        if (address && editor.root.isConnected) insertImage(editor, address);
      });
    }
  };
  editor.clipboard.addMatcher('img', (node, delta) => {
    const file = fileOfDataAddress((node as HTMLImageElement).getAttribute('src') ?? '');
    if (!file) return delta;
    add([file]);
    return new Delta();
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
