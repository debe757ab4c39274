/**
 * Returns a function that opens the database on its first call and then reuses the connection. After a failure, or when
 * "Clear cache" has deleted the database, the next call opens it again.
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
