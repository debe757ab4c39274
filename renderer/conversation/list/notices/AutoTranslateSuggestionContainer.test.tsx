// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { addChats } from '../../../chats/lifecycle/chatUpdates';
import { store } from '../../../foundation/store/store';
import { pageForTest } from '../../../foundation/testing/pageForTest';
import { aChat, aMessage } from '../../../server/chatAdapters/testRecords';
import { visibleTranslation } from '../../row/messageRowValues';
import { addMessages } from '../../store/messageUpdates';
import { showTranslations } from '../../translation/showTranslations';
import { AutoTranslateSuggestionContainer } from './AutoTranslateSuggestionContainer';

it('“Turn on” also shows the translations that were hidden when the user turned the automatic translation off', async () => {
  const draw = pageForTest();
  // jsdom has no `requestIdleCallback`, and the container decides inside it whether to make the
  // offer. The stub runs the callback at once, so the button can be there before the click.
  vi.stubGlobal('requestIdleCallback', (run: () => void) => run());
  // Three texts are in Cyrillic and three in Latin. `hasMixedScripts` needs at least two messages
  // from other people in each of two scripts.
  const texts = ['Доброе утро', 'Good morning', 'Спасибо', 'Thank you', 'Завтра утром', 'See you tomorrow'];
  const messages = texts.map((message, at) => aMessage({ id: `m${at}`, message, translatedText: `${message}!` }));
  store.dispatch(addMessages(Object.fromEntries(messages.map((each) => [each.id, each]))));
  const messageIds = messages.map(({ id }) => id);
  store.dispatch(addChats({ G5: aChat({ messageIds }) }));
  // Starts from hidden translations, the state that `turnOn` has to reverse with
  // `showTranslations(chatId, true)`.
  store.dispatch(showTranslations('G5', false));
  await draw(<AutoTranslateSuggestionContainer chatId="G5" roomId={5} messageIds={messageIds} />);
  document.querySelector('button')?.click();
  expect(visibleTranslation(store.getState().messages.byId.get('m0') ?? {})).toBe('Доброе утро!');
});
