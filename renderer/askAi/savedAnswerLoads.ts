/**
 * Counters of requests for saved answers and of changes to them. If one has increased since a request started, the
 * response to that request is outdated.
 */
export const savedAnswerLoads = { list: 0, marks: 0, changes: 0 };
