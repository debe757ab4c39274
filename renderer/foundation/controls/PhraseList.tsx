import { Children, Fragment, type ReactNode } from 'react';
import { phraseSeparator } from '../text/phrases';

/** Parts of a sentence, with between them what the language puts there. */
export function PhraseList({ children }: { children: ReactNode }) {
  const phrases = Children.toArray(children).filter((child) => typeof child !== 'string' || child.trim());
  return phrases.map((phrase, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a sentence keeps its order
    <Fragment key={index}>
      {index > 0 && phraseSeparator(phrases[index - 1])}
      {phrase}
    </Fragment>
  ));
}
