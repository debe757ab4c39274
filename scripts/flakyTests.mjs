// @ts-check
/** @import {Reporter, TestCase} from 'vitest/node' */

/**
 * Lists tests that failed at first, but passed when they were repeated. Each of them hides a bug or a timeout that is
 * too short.
 */
export default class SecondTries {
  /** @type {string[]} */
  names = [];

  /** @param {TestCase} test */
  onTestCaseResult(test) {
    if (test.diagnostic()?.flaky) this.names.push(`${test.module.relativeModuleId}: ${test.fullName}`);
  }

  onTestRunEnd() {
    for (const name of this.names) console.log(`passed only at the second try: ${name}`);
  }
}
