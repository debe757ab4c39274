/**
 * Counts requests for saved answers (`list`, `marks`) and changes to them. A response is outdated after a newer request
 * of the same kind or a change.
 */
export const savedAnswerLoads = { list: 0, marks: 0, changes: 0 };
