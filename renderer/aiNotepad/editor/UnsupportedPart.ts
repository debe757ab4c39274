import Embed from 'quill/blots/embed';
import type Quill from 'quill/core';
import { Delta } from 'quill/core';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import { translator } from '../../foundation/text/translator';
import { replaceUnsupportedParts, UNSUPPORTED_PARTS } from '../noteText/unsupportedParts';

/**
 * Original HTML of videos and other parts that the editor can't show. The editor's HTML contains only their index in
 * this list. If it contained the parts themselves, a pasted web page could hide content in a note.
 */
const parts: string[] = [];
atSessionEnd(() => void parts.splice(0));

function markOf(part: string): string {
  const known = parts.indexOf(part);
  return `<span data-kept-part="${known < 0 ? parts.push(part) - 1 : known}"></span>`;
}

const partOf = (number: unknown): string => parts[Number(number)] ?? '';

const heldIn = new WeakMap<Node, string>();

/**
 * Placeholder for a video or another part that the editor can't show. The user can move and delete it like a letter.
 */
export class UnsupportedPart extends Embed {
  static override blotName = 'kept-part';
  static override className = 'kept-part';
  static override tagName = 'SPAN';

  static override create(part: string): HTMLElement {
    // biome-ignore lint/complexity/noThisInStatic: Quill creates the element of the class on which create() is called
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

/** Replaces the parts that the editor can't show with placeholders. `restoreUnsupportedParts` restores them. */
export const hideUnsupportedParts = (html: string): string => replaceUnsupportedParts(html, markOf);
export const restoreUnsupportedParts = (html: string): string =>
  html.replace(/<span data-kept-part="(\d+)"><\/span>/g, (_mark, number) => partOf(number));

export function installUnsupportedParts({ clipboard }: Quill): void {
  clipboard.addMatcher('span[data-kept-part]', (node): Delta => {
    const part = partOf((node as HTMLElement).dataset.keptPart);
    return part ? new Delta().insert({ 'kept-part': part }) : new Delta();
  });
  // Restores a video or a similar part that was cut out of a note and is pasted again.
  clipboard.addMatcher(UNSUPPORTED_PARTS, (node, text): Delta => {
    const part = (node as HTMLElement).outerHTML;
    return parts.includes(part) ? new Delta().insert({ 'kept-part': part }) : text;
  });
}
