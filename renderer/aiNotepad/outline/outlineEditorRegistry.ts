/*
 * Builds the sets of Quill formats that an outline editor may use. Besides the usual lines,
 * headings and lists, they contain attributes that keep a line's block ID, source, summary mark
 * and lock on its element, so that these survive while the text is edited. A set is built at the
 * first request and then shared by all editors with the same `isRich` value, so a change to it
 * affects each of them.
 */
import Block from 'quill/blots/block';
import Break from 'quill/blots/break';
import Container from 'quill/blots/container';
import Cursor from 'quill/blots/cursor';
import Inline from 'quill/blots/inline';
import Scroll from 'quill/blots/scroll';
import Text from 'quill/blots/text';
import { Parchment } from 'quill/core';
import Bold from 'quill/formats/bold';
import Header from 'quill/formats/header';
import Indent from 'quill/formats/indent';
import Italic from 'quill/formats/italic';
import Link from 'quill/formats/link';
import { ListContainer } from 'quill/formats/list';
import { translator } from '../../foundation/text/translator';
import { DirectedListItem } from '../editor/ownDirection';

const { Attributor, Registry, Scope } = Parchment;

/** Makes a line read-only, and explains that in its tooltip. */
class LockedLine extends Attributor {
  override add(node: HTMLElement, value: unknown): boolean {
    node.title = translator.__('ai_notepad_outline_locked');
    return super.add(node, value);
  }

  /**
   * The tooltip must go with the lock, or an editable line would still be described as read-only.
   */
  override remove(node: HTMLElement): void {
    node.removeAttribute('title');
    super.remove(node);
  }
}

/**
 * The names must match those that the conversion between lines and the editor's document writes
 * and reads. IDs have no whitelist because they can be any text.
 */
const marks = [
  new Attributor('ai-id', 'data-ai-id', { scope: Scope.BLOCK_ATTRIBUTE }),
  new Attributor('ai-source', 'data-ai-source', { scope: Scope.BLOCK_ATTRIBUTE, whitelist: ['user', 'ai', 'edited'] }),
  new Attributor('ai-kind', 'data-ai-kind', { scope: Scope.BLOCK_ATTRIBUTE, whitelist: ['summary'] }),
  new LockedLine('ai-locked', 'contenteditable', { scope: Scope.BLOCK_ATTRIBUTE, whitelist: ['false'] }),
];

/** An outline has only one level of indentation. A deeper one would look like none. */
const oneIndent = Object.assign(Object.create(Indent) as typeof Indent, {
  // Quill passes "-1" for one step less, which here means no indentation. Other values are capped:
  // "+1" and 3 both give 1.
  add: (node: HTMLElement, value: string | number) => Indent.add(node, value === '-1' ? 0 : Math.min(1, Number(value))),
});

function makeRegistry(isRich: boolean): Parchment.Registry {
  const registry = new Registry();
  // Without `isRich`, the formats for bold, italic and links are missing from the registry, so the
  // editor can't use them.
  const formats = [Header, ListContainer, DirectedListItem, oneIndent, ...(isRich ? [Bold, Italic, Link] : [])];
  registry.register(Block, Break, Container, Cursor, Inline, Scroll, Text, ...formats, ...marks);
  return registry;
}

const made = new Map<boolean, Parchment.Registry>();

/** Returns the formats of an outline editor. Bold, italic and links are included only if `isRich` is true. */
export function outlineEditorRegistry(isRich: boolean): Parchment.Registry {
  const registry = made.get(isRich) ?? makeRegistry(isRich);
  made.set(isRich, registry);
  return registry;
}
