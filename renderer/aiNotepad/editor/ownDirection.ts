import Blockquote from 'quill/formats/blockquote';
import List from 'quill/formats/list';

function withOwnDirection(node: HTMLElement): HTMLElement {
  node.dir = 'auto';
  return node;
}

/** The mark of an item stands where its own letters begin: on the right in Arabic. */
export class DirectedListItem extends List {
  static override create(value: string): HTMLElement {
    // biome-ignore lint/complexity/noThisInStatic: the editor's class makes the element of the class it is called on
    return withOwnDirection(super.create(value) as HTMLElement);
  }

  /** The editor asks items that have this for what they are written as, and writes the others itself. */
  get html(): (() => string) | undefined {
    return this.length() > 1 ? undefined : () => '<br>';
  }
}

export class DirectedBlockquote extends Blockquote {
  static override create(value?: unknown): HTMLElement {
    // biome-ignore lint/complexity/noThisInStatic: the editor's class makes the element of the class it is called on
    return withOwnDirection(super.create(value) as HTMLElement);
  }
}

/** A quote's direction is how it is drawn, and no part of what is kept. */
export const withoutDirections = (html: string): string => html.replaceAll('<blockquote dir="auto"', '<blockquote');
