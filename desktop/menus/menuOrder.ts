/** The options that decide the position of a menu item. */
interface Placed {
  type?: string;
  id?: string;
  before?: string[];
  after?: string[];
  beforeGroupContaining?: string[];
  afterGroupContaining?: string[];
}

/**
 * Sorts menu items, or groups of them, so that each one follows its `predecessors`. If two of them must each follow the
 * other, one of these conditions is ignored.
 */
function inOrder<Node>(nodes: readonly Node[], predecessors: (node: Node) => readonly Node[]): Node[] {
  const done = new Set<Node>();
  const visit = (node: Node, path: readonly Node[]): void => {
    if (done.has(node) || path.includes(node)) return;
    for (const other of predecessors(node)) visit(other, [...path, node]);
    done.add(node);
  };
  for (const node of nodes) visit(node, []);
  return [...done];
}

const hasId = (group: readonly Placed[], ids: readonly string[] = []) =>
  group.some(({ id }) => id !== undefined && ids.includes(id));

/**
 * Splits a menu template into groups at its separators. If an item must be next to an item of another group, it moves
 * to that group.
 */
function groupsOf<Item extends Placed>(template: readonly Item[]): Item[][] {
  const groups: Item[][] = [[]];
  for (const item of template) {
    if (item.type === 'separator') groups.push([]);
    else groups.at(-1)?.push(item);
  }
  for (const item of template) {
    const neighbours = [...(item.before ?? []), ...(item.after ?? [])];
    const from = groups.find((group) => group.includes(item));
    const to = groups.find((group) => hasId(group, neighbours));
    if (!from || !to || from === to) continue;
    from.splice(from.indexOf(item), 1);
    to.push(item);
  }
  return groups.filter((group) => group.length > 0);
}

/**
 * Returns the items that must come before this one: those in its `after` option, and those that name it in their
 * `before` option.
 */
const itemsBefore = <Item extends Placed>(item: Item, group: readonly Item[]): Item[] => [
  ...group.filter((other) => hasId([other], item.after)),
  ...group.filter((other) => hasId([item], other.before)),
];

/**
 * Returns the group next to which this group must be placed. If several of its items have `beforeGroupContaining` or
 * `afterGroupContaining`, only the first one counts, because the others could contradict it.
 */
function wishOf<Group extends readonly Placed[]>(group: Group, groups: readonly Group[]) {
  for (const item of group) {
    const next = groups.find((other) => hasId(other, item.beforeGroupContaining));
    if (next) return { neighbour: next, isBefore: true };
    const previous = groups.find((other) => hasId(other, item.afterGroupContaining));
    if (previous) return { neighbour: previous, isBefore: false };
  }
  return null;
}

function groupsBefore<Group extends readonly Placed[]>(group: Group, groups: readonly Group[]): Group[] {
  const own = wishOf(group, groups);
  const others = groups.filter((other) => {
    const wish = wishOf(other, groups);
    return wish?.isBefore && wish.neighbour === group;
  });
  return own && !own.isBefore ? [own.neighbour, ...others] : others;
}

/** Returns the items of a template in their final order, with one separator between groups and none at the ends. */
export function orderTemplate<Item extends Placed>(template: readonly Item[]): Item[] {
  const separators = template.filter(({ type }) => type === 'separator');
  const groups = groupsOf(template).map((group) => inOrder(group, (item) => itemsBefore(item, group)));
  return inOrder(groups, (group) => groupsBefore(group, groups)).flatMap((group, index) =>
    index > 0 ? [separators[index - 1] as Item, ...group] : group,
  );
}
