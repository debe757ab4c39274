/**
 * Numbers by which a late answer about saved answers is told: a newer load, or a change that began or ended meanwhile,
 * makes it stale.
 */
export const savedAnswerLoads = { list: 0, marks: 0, changes: 0 };
