/** Changes that the person has made to their groups and that the server may not know yet. */
const changes = { begun: 0, underWay: 0 };

/** Runs a change. What the server says of the groups meanwhile, or was asked for before, is out of date. */
export async function asLocalChange<Result>(change: () => Promise<Result>): Promise<Result> {
  changes.begun += 1;
  changes.underWay += 1;
  try {
    return await change();
  } finally {
    changes.underWay -= 1;
  }
}

/** Answers whether nothing was changed between now and its call. */
export function watchLocalChanges(): () => boolean {
  const { begun, underWay } = changes;
  return () => underWay === 0 && changes.underWay === 0 && changes.begun === begun;
}
