/** The parts of a menu's template that tell where an item stands. */
interface Placed {
  type?: string;
  id?: string;
  before?: string[];
  after?: string[];
  beforeGroupContaining?: string[];
  afterGroupContaining?: string[];
}

/** Every node after those that must come first, else in the given order. Circles are cut where they close. */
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

/** The items between separators; one that names a neighbour of another group moves there. */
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

/** What the item itself asks for comes first, then what others ask of it. */
const itemsBefore = <Item extends Placed>(item: Item, group: readonly Item[]): Item[] => [
  ...group.filter((other) => hasId([other], item.after)),
  ...group.filter((other) => hasId([item], other.before)),
];

/** The neighbour that a group asks for. Only its first wish counts, so that two can't contradict each other. */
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

/** The template in the order that its items ask for, with one separator between its groups and none at the ends. */
export function orderTemplate<Item extends Placed>(template: readonly Item[]): Item[] {
  const separators = template.filter(({ type }) => type === 'separator');
  const groups = groupsOf(template).map((group) => inOrder(group, (item) => itemsBefore(item, group)));
  return inOrder(groups, (group) => groupsBefore(group, groups)).flatMap((group, index) =>
    index > 0 ? [separators[index - 1] as Item, ...group] : group,
  );
}
