/** Counters that show whether a response about saved answers is outdated, because of a newer request or a change. */
export const savedAnswerLoads = { list: 0, marks: 0, changes: 0 };
