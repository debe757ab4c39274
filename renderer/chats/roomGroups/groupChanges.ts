/**
 * Counts the user's changes to the groups in the chat list. A list of groups that was requested before a change was
 * saved can be outdated, so it is ignored.
 */
const changes = { begun: 0, underWay: 0 };

/**
 * Runs a request that changes the user's groups. Lists of groups that were requested before its end are ignored,
 * because they can be outdated.
 */
export async function runGroupChange<Result>(change: () => Promise<Result>): Promise<Result> {
  changes.begun += 1;
  changes.underWay += 1;
  try {
    return await change();
  } finally {
    changes.underWay -= 1;
  }
}

/** Returns a function that returns false if a change to the groups was running at this call or has begun since. */
export function watchGroupChanges(): () => boolean {
  const { begun, underWay } = changes;
  return () => underWay === 0 && changes.underWay === 0 && changes.begun === begun;
}
