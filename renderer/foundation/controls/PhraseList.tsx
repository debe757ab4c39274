import { Children, Fragment, type ReactNode } from 'react';
import { phraseSeparator } from '../text/phrases';

/** Joins parts of a sentence, with spaces where the language uses them. */
export function PhraseList({ children }: { children: ReactNode }) {
  const phrases = Children.toArray(children).filter((child) => typeof child !== 'string' || child.trim());
  return phrases.map((phrase, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the parts never change their order
    <Fragment key={index}>
      {index > 0 && phraseSeparator(phrases[index - 1])}
      {phrase}
    </Fragment>
  ));
}
