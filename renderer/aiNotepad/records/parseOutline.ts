import { isRecord } from '../../../common/isRecord';
import type { NotepadOutline, OutlineAnchor, OutlineBlock } from './artifactRecords';

// Not defined next to the schemas, because the Redux store needs these values at startup, and creating schemas is slow.
export const outlineBlockKinds = ['summary', 'heading', 'bullet', 'paragraph'] as const;
export const outlineSources = ['user', 'ai', 'edited'] as const;

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

const oneOf = <Value extends string>(values: readonly Value[], value: unknown, otherwise: Value): Value =>
  values.includes(value as Value) ? (value as Value) : otherwise;

function readAnchor(value: unknown): OutlineAnchor[] {
  if (!isRecord(value) || !Number.isFinite(value.seq)) return [];
  return [{ seq: value.seq as number, start_ms: Number.isFinite(value.start_ms) ? (value.start_ms as number) : null }];
}

const NO_WORDS = ['id', 'kind', 'type', 'source', 'anchors'];

/** Returns all text in a value of any structure. */
function wordsIn(value: unknown): string[] {
  if (typeof value === 'string') return value.trim() ? [value.trim()] : [];
  if (Array.isArray(value)) return value.flatMap(wordsIn);
  if (!isRecord(value)) return [];
  return Object.entries(value).flatMap(([name, part]) => (NO_WORDS.includes(name) ? [] : wordsIn(part)));
}

const idOf = ({ id }: Record<string, unknown>) => (typeof id === 'string' || typeof id === 'number' ? String(id) : '');

/**
 * Wraps a block that this app doesn't support, so that it is sent back unchanged. `place` is used as the ID of a block
 * without one.
 */
const givenBlock = (value: Record<string, unknown>, place: string): OutlineBlock => ({
  id: idOf(value) || place,
  kind: 'paragraph',
  text: wordsIn(value).join(' · '),
  source: 'user',
  anchors: [],
  given: value,
});

function readBlock(value: Record<string, unknown>, place: string): OutlineBlock {
  const id = idOf(value);
  const isKnown = value.kind == null || outlineBlockKinds.includes(value.kind as OutlineBlock['kind']);
  if (!id || !isKnown || typeof value.text !== 'string') return givenBlock(value, place);
  const { id: _id, kind, text, source, anchors, children, base_text, ...more } = value;
  return {
    ...(Object.keys(more).length > 0 && { more }),
    id,
    kind: oneOf(outlineBlockKinds, kind, 'paragraph'),
    text,
    source: oneOf(outlineSources, source, 'ai'),
    anchors: listOf(anchors).flatMap(readAnchor),
  };
}

/** Returns all blocks below a top-level block in one list, because the outline has only two levels. */
function readChildren({ children }: Record<string, unknown>, place: string): OutlineBlock[] {
  return listOf(children).flatMap((child, at) => {
    if (!isRecord(child)) return [];
    const block = readBlock(child, `${place}.${at}`);
    return block.given ? [block] : [block, ...readChildren(child, `${place}.${at}`)];
  });
}

function readTopBlock(value: unknown, at: number): OutlineBlock[] {
  if (!isRecord(value)) return [];
  const place = `at ${at}`;
  const block = readBlock(value, place);
  if (block.given) return [block];
  const children =
    block.kind === 'heading' || block.kind === 'bullet'
      ? readChildren(value, place)
      : listOf(value.children).flatMap((child, below) =>
          isRecord(child) ? givenBlock(child, `${place}.${below}`) : [],
        );
  return [children.length > 0 ? { ...block, children } : block];
}

/** Returns null for invalid data. Blocks and fields that this app doesn't know are kept. */
export function parseOutline(value: unknown): NotepadOutline | null {
  if (!isRecord(value) || !Array.isArray(value.blocks)) return null;
  return {
    version: typeof value.version === 'number' ? value.version : 1,
    blocks: value.blocks.flatMap(readTopBlock),
  };
}
