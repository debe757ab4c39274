// @ts-check
/** @import {Reporter, TestCase} from 'vitest/node' */
import { writeFileSync } from 'node:fs';

/**
 * Lists tests that failed at first, but passed when they were repeated. Each of them hides a bug or a timeout that is
 * too short.
 *
 * Also saves errors that occurred outside of tests for `scripts/test.mjs`. They fail the whole run, but Vitest's JSON
 * report doesn't contain them.
 */
export default class SecondTries {
  /** @type {string[]} */
  names = [];

  /** @param {TestCase} test */
  onTestCaseResult(test) {
    if (test.diagnostic()?.flaky) this.names.push(`${test.module.relativeModuleId}: ${test.fullName}`);
  }

  /** @type {NonNullable<Reporter['onTestRunEnd']>} */
  onTestRunEnd(_modules, errors) {
    for (const name of this.names) console.log(`passed only at the second try: ${name}`);
    if (process.env.ERRORS_FILE) writeFileSync(process.env.ERRORS_FILE, JSON.stringify(errors.map(describe)));
  }
}

/** @param {Record<string, unknown>} error */
const describe = ({ VITEST_TEST_PATH: file = 'unknown file', stack, message }) => `${file}: ${stack ?? message}`;
