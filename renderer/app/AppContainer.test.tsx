// @vitest-environment jsdom
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import { expect, it, vi } from 'vitest';
import { store } from '../foundation/store/store';
import { translator } from '../foundation/text/translator';
import { commonActions } from '../server/connectivity/commonActions';
import { AppContainer } from './AppContainer';

vi.mock('./App', () => ({ App: () => <p>{translator.__('cancel_word')}</p> }));

it('shows texts in the new language as soon as it is selected', async () => {
  // React expects this flag wherever `act` is used, and logs warnings without it.
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  // jsdom has no `matchMedia`, so the test supplies one that reports no match.
  vi.stubGlobal('matchMedia', () => ({ matches: false, addEventListener() {}, removeEventListener() {} }));
  translator.addLanguage('de', { cancel_word: 'Abbrechen' });
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  await act(async () =>
    root.render(
      <Provider store={store}>
        <AppContainer />
      </Provider>,
    ),
  );
  // Queries the document on each call, so the text is current after a render.
  const shown = () => document.querySelector('p')?.textContent;
  expect(shown()).toBe('Cancel');
  await act(async () => store.dispatch(commonActions.changeAppLanguge({ lang: 'de' })));
  expect(shown()).toBe('Abbrechen');
  await act(async () => root.unmount());
});
