import { sleep } from '../../foundation/utils/timing';

/** No picture takes longer to be drawn; one that never comes must not keep a message back. */
const MOST_MS = 3000;

let arriving: Promise<unknown> | null = null;
let isSubmitting = false;

/** Files that were picked, pasted or dropped come into their box once their previews are drawn. */
export function filesArriving<Result>(files: Promise<Result>): Promise<Result> {
  const all = Promise.allSettled([arriving, files]);
  arriving = all;
  void all.then(() => {
    if (arriving === all) arriving = null;
  });
  return files;
}

/** Enter right after a paste means the picture too: it waits for that, unless the box shows another draft by then. */
export function submitWithFiles(box: HTMLElement, submit: () => void): void {
  if (!arriving) {
    submit();
    return;
  }
  if (isSubmitting) return;
  isSubmitting = true;
  const { draft } = box.dataset;
  void Promise.race([arriving, sleep(MOST_MS)]).then(() => {
    isSubmitting = false;
    if (box.isConnected && box.dataset.draft === draft) submit();
  });
}
