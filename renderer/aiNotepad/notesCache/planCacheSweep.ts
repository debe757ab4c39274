import type { NotesCacheRow } from './notesRows';

/**
 * Limits for a user's stored notes, measured as the length of the JSON text: one for the texts, one for all other data.
 */
const BODY_BYTES = 250 * 1024 * 1024;
const ROW_BYTES = 25 * 1024 * 1024;
const UNKNOWN_BYTES = 4096;

interface SweepOptions {
  bodyBytes?: number;
  rowBytes?: number;
  /** Keys of notes that must stay, for example because they are open or have unsent changes. */
  protectedKeys?: ReadonlySet<string>;
  /** Sizes of unsaved texts. They count towards the limit, but are never deleted. */
  draftBytesByKey?: ReadonlyMap<string, number>;
}

interface SweepPlan {
  dropBodyFor: string[];
  deleteKeys: string[];
  bytes: {
    bodyBefore: number;
    bodyAfter: number;
    rowBefore: number;
    rowAfter: number;
    totalBefore: number;
    totalAfter: number;
  };
  counts: {
    records: number;
    bodies: number;
    bodiesDropped: number;
    rowsDeleted: number;
    kept: number;
    protectedSkipped: number;
    unkeyed: number;
  };
  withinBudget: boolean;
  caps: { bodyBytes: number; rowBytes: number };
}

function bytesOf(value: unknown): number {
  try {
    return JSON.stringify(value)?.length ?? UNKNOWN_BYTES;
  } catch {
    return UNKNOWN_BYTES;
  }
}

const capOf = (given: number | undefined, usual: number) =>
  Number.isFinite(given) && (given as number) >= 0 ? (given as number) : usual;
const timeOf = (value: unknown) => (Number.isFinite(value) ? (value as number) : 0);

function weigh(row: NotesCacheRow, drafts: ReadonlyMap<string, number>) {
  const texts = [row.meeting?.notes, row.meeting?.notes_html].filter((text) => typeof text === 'string');
  const textBytes = texts.reduce((sum, text) => sum + bytesOf(text), 0);
  const hasBody = texts.some((text) => text.trim());
  return {
    key: row.key,
    hasBody,
    strippable: hasBody ? textBytes : 0,
    body: textBytes + (drafts.get(row.key) ?? 0),
    rest: Math.max(0, bytesOf(row) - textBytes),
    openedAt: timeOf(row.lastOpenedAt),
    cachedAt: timeOf(row.cachedAt),
  };
}
type Weighed = ReturnType<typeof weigh>;

const byAge = (one: Weighed, other: Weighed) =>
  one.openedAt - other.openedAt || one.cachedAt - other.cachedAt || (one.key < other.key ? -1 : 1);

/**
 * Decides what to delete when a user's stored notes take too much space: first texts, then whole notes, beginning with
 * the notes that were opened longest ago.
 */
export function planCacheSweep(rows: readonly NotesCacheRow[], options: SweepOptions = {}): SweepPlan {
  const { protectedKeys = new Set(), draftBytesByKey = new Map() } = options;
  const caps = { bodyBytes: capOf(options.bodyBytes, BODY_BYTES), rowBytes: capOf(options.rowBytes, ROW_BYTES) };
  const keyed = rows.filter((row) => typeof row?.key === 'string' && row.key);
  const weighed = keyed.map((row) => weigh(row, draftBytesByKey)).sort(byAge);
  const bodyBefore = weighed.reduce((sum, { body }) => sum + body, 0);
  const rowBefore = weighed.reduce((sum, { rest }) => sum + rest, 0);
  let [bodyAfter, rowAfter] = [bodyBefore, rowBefore];
  const stripped = new Set<string>();
  const deleted = new Set<string>();
  const spared = new Set<string>();

  for (const { key, hasBody, strippable } of weighed) {
    if (bodyAfter <= caps.bodyBytes) break;
    if (!hasBody) continue;
    if (protectedKeys.has(key)) {
      spared.add(key);
      continue;
    }
    stripped.add(key);
    bodyAfter -= strippable;
  }
  for (const { key, strippable, rest } of weighed) {
    if (rowAfter <= caps.rowBytes) break;
    if (protectedKeys.has(key)) {
      spared.add(key);
      continue;
    }
    deleted.add(key);
    rowAfter -= rest;
    // Avoids subtracting the size of the same text twice.
    if (!stripped.delete(key)) bodyAfter -= strippable;
  }

  return {
    dropBodyFor: [...stripped],
    deleteKeys: [...deleted],
    bytes: {
      bodyBefore,
      bodyAfter,
      rowBefore,
      rowAfter,
      totalBefore: bodyBefore + rowBefore,
      totalAfter: bodyAfter + rowAfter,
    },
    counts: {
      records: keyed.length,
      bodies: weighed.filter(({ hasBody }) => hasBody).length,
      bodiesDropped: stripped.size,
      rowsDeleted: deleted.size,
      kept: keyed.length - deleted.size,
      protectedSkipped: spared.size,
      unkeyed: rows.length - keyed.length,
    },
    withinBudget: bodyAfter <= caps.bodyBytes && rowAfter <= caps.rowBytes,
    caps,
  };
}
