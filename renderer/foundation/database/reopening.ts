/**
 * A connection that is opened at its first use, and anew at the next one once it has failed or "Clear cache" has taken the
 * database away under the open page.
 */
export function reopening<Database>(open: (terminated: () => void) => Promise<Database>): () => Promise<Database> {
  let opening: Promise<Database> | undefined;
  const forget = () => {
    opening = undefined;
  };
  return () => {
    if (!opening) {
      opening = open(forget);
      opening.catch(forget);
    }
    return opening;
  };
}
