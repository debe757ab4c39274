// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { GroupSettings } from './GroupSettings';

it('names each choice after its setting, for whoever only hears it', async () => {
  await pageForTest()(<GroupSettings settings={{}} onChange={() => {}} />);
  const choices = document.querySelectorAll('[data-testid^=group-setting] button');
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
