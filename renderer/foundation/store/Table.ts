const BITS = 5;
const WIDTH = 1 << BITS;
const HASH_BITS = 32;

interface Leaf<Row> {
  readonly hash: number;
  readonly key: string;
  readonly row: Row;
  /** The next entry whose key has the same hash. */
  readonly next?: Leaf<Row>;
}

type Branch<Row> = ReadonlyArray<Node<Row>>;
type Node<Row> = Leaf<Row> | Branch<Row> | undefined;

const isBranch = <Row>(node: Node<Row>): node is Branch<Row> => Array.isArray(node);

function hashOf(key: string): number {
  let hash = 0;
  for (let at = 0; at < key.length; at++) hash = (Math.imul(hash, 31) + key.charCodeAt(at)) | 0;
  // IDs that only differ in their last digits must still be spread over the whole table.
  return Math.imul(hash ^ (hash >>> 15), 0x85ebca6b) >>> 0;
}

const slotOf = (hash: number, depth: number) => (hash >>> depth) & (WIDTH - 1);

function found<Row>(node: Node<Row>, hash: number, key: string): Leaf<Row> | undefined {
  let current = node;
  for (let depth = 0; isBranch(current); depth += BITS) current = current[slotOf(hash, depth)];
  let leaf = current as Leaf<Row> | undefined;
  while (leaf && leaf.key !== key) leaf = leaf.next;
  return leaf;
}

function put<Row>(node: Node<Row>, leaf: Leaf<Row>, depth: number): Node<Row> {
  if (!node) return leaf;
  if (isBranch(node)) {
    const slot = slotOf(leaf.hash, depth);
    return node.with(slot, put(node[slot], leaf, depth + BITS));
  }
  if (node.hash === leaf.hash || depth >= HASH_BITS) return { ...leaf, next: chainWithout(node, leaf.key) };
  const branch: Node<Row>[] = new Array(WIDTH).fill(undefined);
  branch[slotOf(node.hash, depth)] = node;
  return put(branch, leaf, depth);
}

function chainWithout<Row>(leaf: Leaf<Row> | undefined, key: string): Leaf<Row> | undefined {
  if (!leaf || leaf.key === key) return leaf?.next;
  return leaf.next ? { ...leaf, next: chainWithout(leaf.next, key) } : leaf;
}

function drop<Row>(node: Node<Row>, hash: number, key: string, depth: number): Node<Row> {
  if (!isBranch(node)) return chainWithout(node, key);
  const slot = slotOf(hash, depth);
  return node.with(slot, drop(node[slot], hash, key, depth + BITS));
}

function collect<Row>(node: Node<Row>, into: Array<[string, Row]>): void {
  if (isBranch(node)) for (const child of node) collect(child, into);
  else for (let leaf = node; leaf; leaf = leaf.next) into.push([leaf.key, leaf.row]);
}

/**
 * Collects the keys whose rows may differ between two tables. Skips the nodes that both tables share, because they
 * contain no changes.
 */
function collectChanged<Row>(one: Node<Row>, other: Node<Row>, into: Set<string>): void {
  if (one === other) return;
  if (isBranch(one) && isBranch(other)) {
    for (let slot = 0; slot < WIDTH; slot++) collectChanged(one[slot], other[slot], into);
    return;
  }
  const entries: Array<[string, Row]> = [];
  collect(one, entries);
  collect(other, entries);
  for (const [key] of entries) into.add(key);
}

/**
 * An immutable map for thousands of records in the store. A change returns a new table that shares most of its data
 * with the old one, which is much faster than copying a plain object.
 */
export class Table<Row> {
  private listed: Array<[string, Row]> | null = null;

  private constructor(
    private readonly root: Node<Row>,
    readonly size: number,
  ) {}

  static empty<Row>(): Table<Row> {
    return new Table<Row>(undefined, 0);
  }

  static of<Row>(rows: Readonly<Record<string, Row>>): Table<Row> {
    return Table.empty<Row>().withAll(rows);
  }

  get(key: string | number | null | undefined): Row | undefined {
    if (key === null || key === undefined) return undefined;
    const text = String(key);
    return found(this.root, hashOf(text), text)?.row;
  }

  has(key: string | number | null | undefined): boolean {
    return this.get(key) !== undefined;
  }

  with(key: string | number, row: Row): Table<Row> {
    const text = String(key);
    const hash = hashOf(text);
    const known = found(this.root, hash, text);
    if (known && known.row === row) return this;
    return new Table(put(this.root, { hash, key: text, row }, 0), this.size + (known ? 0 : 1));
  }

  withAll(rows: Readonly<Record<string, Row>>): Table<Row> {
    return Object.entries(rows).reduce<Table<Row>>((table, [key, row]) => table.with(key, row), this);
  }

  without(key: string | number): Table<Row> {
    const text = String(key);
    const hash = hashOf(text);
    return found(this.root, hash, text) ? new Table(drop(this.root, hash, text, 0), this.size - 1) : this;
  }

  /**
   * Returns the keys whose rows may have changed since an earlier table, so that a view only has to update these rows.
   */
  keysChangedSince(earlier: Table<Row>): ReadonlySet<string> {
    const keys = new Set<string>();
    collectChanged(this.root, earlier.root, keys);
    return keys;
  }

  /**
   * Returns all entries in no particular order. The first call for each table is slow, so views should use `get` for
   * single rows.
   */
  entries(): ReadonlyArray<readonly [string, Row]> {
    if (!this.listed) {
      this.listed = [];
      collect(this.root, this.listed);
    }
    return this.listed;
  }

  rows(): Row[] {
    return this.entries().map(([, row]) => row);
  }
}
