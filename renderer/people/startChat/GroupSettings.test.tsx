// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { GroupSettings } from './GroupSettings';

it('gives each choice a screen reader label with the name of its setting', async () => {
  // Without stored settings each dropdown shows its first option, hence "Any group member" below.
  await pageForTest()(<GroupSettings settings={{}} onChange={() => {}} />);
  const choices = document.querySelectorAll('[data-testid^=group-setting] button');
  // `aria-labelledby` holds ids separated by spaces. Their texts are joined in that order, as a
  // screen reader would read them.
  const names = [...choices].map((choice) =>
    choice
      .getAttribute('aria-labelledby')
      ?.split(' ')
      .map((id) => document.getElementById(id)?.textContent)
      .join(': '),
  );
  expect(names).toHaveLength(4);
  expect(names[0]).toBe('Who can add new members?: Any group member');
});
