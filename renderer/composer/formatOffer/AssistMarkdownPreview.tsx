import Markdown, { type Components } from 'react-markdown';
import { messagePlugins } from '../../conversation/body/markdown/messageMarkdown';
import prose from '../../conversation/body/markdown/prose.module.css';
import { textBlock } from '../../conversation/body/plainBody';
import { isTooMuchMarkdown } from '../../conversation/text/isTooMuchMarkdown';
import styles from './AssistMarkdownPreview.module.css';

/** The text is looked at, not used: nothing in it leads away or is loaded. */
const components: Components = {
  a: ({ children, href }) => (
    <span className={styles.link} title={href}>
      {children}
    </span>
  ),
  img: () => null,
};

/** How a message would look, before it is sent. */
export function AssistMarkdownPreview({ text, testId }: { text: string; testId?: string }) {
  return (
    <div className={`${prose.prose} ${styles.preview}`} dir="auto" data-testid={testId}>
      {isTooMuchMarkdown(text) ? (
        textBlock(text)
      ) : (
        <Markdown remarkPlugins={messagePlugins} components={components}>
          {text}
        </Markdown>
      )}
    </div>
  );
}
