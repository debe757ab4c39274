/*
 * Draws a text with the prose styles and Markdown plugins of the conversation. A text that
 * `isTooMuchMarkdown` reports skips the Markdown parser and goes to `textBlock` as it is. Any
 * other text passes through `tidyMarkdown` before it is parsed.
 */
import Markdown, { type Components } from 'react-markdown';
import { messageMarkdownPlugins } from '../../conversation/body/markdown/messageMarkdown';
import prose from '../../conversation/body/markdown/prose.module.css';
import { tidyMarkdown } from '../../conversation/body/markdown/tidyMarkdown';
import { textBlock } from '../../conversation/body/plainBody';
import { isTooMuchMarkdown } from '../../conversation/text/isTooMuchMarkdown';
import styles from './AssistMarkdownPreview.module.css';

/** This is only a preview, so links can't be clicked and images are not loaded. */
const components: Components = {
  // The tooltip still shows where the link leads, so the user can check the address before
  // sending.
  a: ({ children, href }) => (
    <span className={styles.link} title={href}>
      {children}
    </span>
  ),
  img: () => null,
};

export function AssistMarkdownPreview({ text, testId }: { text: string; testId?: string }) {
  return (
    <div className={`${prose.prose} ${styles.preview}`} dir="auto" data-testid={testId}>
      {isTooMuchMarkdown(text) ? (
        textBlock(text)
      ) : (
        <Markdown remarkPlugins={messageMarkdownPlugins} components={components}>
          {tidyMarkdown(text)}
        </Markdown>
      )}
    </div>
  );
}
