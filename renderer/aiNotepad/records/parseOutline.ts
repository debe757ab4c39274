import { isRecord } from '../../../common/isRecord';
import type { NotepadOutline, OutlineAnchor, OutlineBlock } from './artifactRecords';

// Beside the reader and not the schemas: the page's store reads outlines from its first moment, and schemas take long to make.
export const outlineBlockKinds = ['summary', 'heading', 'bullet', 'paragraph'] as const;
export const outlineSources = ['user', 'ai', 'edited'] as const;

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

const oneOf = <Value extends string>(values: readonly Value[], value: unknown, otherwise: Value): Value =>
  values.includes(value as Value) ? (value as Value) : otherwise;

function readAnchor(value: unknown): OutlineAnchor[] {
  if (!isRecord(value) || !Number.isFinite(value.seq)) return [];
  return [{ seq: value.seq as number, start_ms: Number.isFinite(value.start_ms) ? (value.start_ms as number) : null }];
}

function readBlock(value: unknown): OutlineBlock | null {
  if (!isRecord(value) || typeof value.text !== 'string') return null;
  const id = typeof value.id === 'string' || typeof value.id === 'number' ? String(value.id) : '';
  if (!id) return null;
  return {
    id,
    kind: oneOf(outlineBlockKinds, value.kind, 'paragraph'),
    text: value.text,
    source: oneOf(outlineSources, value.source, 'ai'),
    anchors: listOf(value.anchors).flatMap(readAnchor),
  };
}

/** Everything below a block of the first level, in the order of the text: the outline has two levels. */
function readChildren(value: unknown): OutlineBlock[] {
  const children = isRecord(value) ? listOf(value.children) : [];
  return children.flatMap((child) => {
    const block = readBlock(child);
    return block ? [block, ...readChildren(child)] : [];
  });
}

function readTopBlock(value: unknown): OutlineBlock[] {
  const block = readBlock(value);
  if (!block) return [];
  const children = block.kind === 'heading' || block.kind === 'bullet' ? readChildren(value) : [];
  return [children.length > 0 ? { ...block, children } : block];
}

/** The outline of an answer, without what can't be read; null when it is none. */
export function parseOutline(value: unknown): NotepadOutline | null {
  if (!isRecord(value) || !Array.isArray(value.blocks)) return null;
  return {
    version: typeof value.version === 'number' ? value.version : 1,
    blocks: value.blocks.flatMap(readTopBlock),
  };
}
