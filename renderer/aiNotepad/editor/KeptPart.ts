import Embed from 'quill/blots/embed';
import type Quill from 'quill/core';
import { Delta } from 'quill/core';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import { translator } from '../../foundation/text/translator';
import { replaceUnshownParts, UNSHOWN_PARTS } from '../noteText/unshownParts';

/**
 * The parts of notes that can't be shown here, as they came. In the editor's text each has a number in its place: a page from
 * elsewhere that is pasted can name none, and so brings nothing into a note that nobody here has seen.
 */
const parts: string[] = [];
atSessionEnd(() => void parts.splice(0));

function markOf(part: string): string {
  const known = parts.indexOf(part);
  return `<span data-kept-part="${known < 0 ? parts.push(part) - 1 : known}"></span>`;
}

const partOf = (number: unknown): string => parts[Number(number)] ?? '';

const heldIn = new WeakMap<Node, string>();

/** Stands in a note for a part that can't be shown, and can be moved and deleted like a letter. */
export class KeptPart extends Embed {
  static override blotName = 'kept-part';
  static override className = 'kept-part';
  static override tagName = 'SPAN';

  static override create(part: string): HTMLElement {
    // biome-ignore lint/complexity/noThisInStatic: the editor's class makes the element of the class it is called on
    const node = super.create(part) as HTMLElement;
    node.textContent = translator.__('ai_notepad_note_part_unshown');
    heldIn.set(node, part);
    return node;
  }

  static override value(node: HTMLElement): string | undefined {
    return heldIn.get(node);
  }

  html(): string {
    return markOf(heldIn.get(this.domNode as HTMLElement) ?? '');
  }
}

/** The text of a stored note for the editor, and back. */
export const withMarks = (html: string): string => replaceUnshownParts(html, markOf);
export const withParts = (html: string): string =>
  html.replace(/<span data-kept-part="(\d+)"><\/span>/g, (_mark, number) => partOf(number));

export function installKeptParts({ clipboard }: Quill): void {
  clipboard.addMatcher('span[data-kept-part]', (node): Delta => {
    const part = partOf((node as HTMLElement).dataset.keptPart);
    return part ? new Delta().insert({ 'kept-part': part }) : new Delta();
  });
  // One that was cut out of a note comes back as itself.
  clipboard.addMatcher(UNSHOWN_PARTS, (node, text): Delta => {
    const part = (node as HTMLElement).outerHTML;
    return parts.includes(part) ? new Delta().insert({ 'kept-part': part }) : text;
  });
}
