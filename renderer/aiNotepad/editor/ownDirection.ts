import Blockquote from 'quill/formats/blockquote';
import List from 'quill/formats/list';

function withOwnDirection(node: HTMLElement): HTMLElement {
  node.dir = 'auto';
  return node;
}

/** Places the bullet or number where the text begins, for example on the right in Arabic. */
export class DirectedListItem extends List {
  static override create(value: string): HTMLElement {
    // biome-ignore lint/complexity/noThisInStatic: Quill creates the element of the class on which create() is called
    return withOwnDirection(super.create(value) as HTMLElement);
  }

  /**
   * Function that Quill calls for the HTML of an empty list item. Undefined for items with text, because Quill writes
   * their HTML itself.
   */
  get html(): (() => string) | undefined {
    return this.length() > 1 ? undefined : () => '<br>';
  }
}

export class DirectedBlockquote extends Blockquote {
  static override create(value?: unknown): HTMLElement {
    // biome-ignore lint/complexity/noThisInStatic: Quill creates the element of the class on which create() is called
    return withOwnDirection(super.create(value) as HTMLElement);
  }
}

/** Removes the text direction of quotes, which is only needed to display them. */
export const withoutDirections = (html: string): string => html.replaceAll('<blockquote dir="auto"', '<blockquote');
