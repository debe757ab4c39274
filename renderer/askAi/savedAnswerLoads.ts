/** Counters of requests and changes. If one has increased since a request started, the response is outdated. */
export const savedAnswerLoads = { list: 0, marks: 0, changes: 0 };
