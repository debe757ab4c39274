import Markdown, { type Components } from 'react-markdown';
import remarkGfm from 'remark-gfm';
import prose from '../../conversation/body/markdown/prose.module.css';
import { isTooMuchMarkdown } from '../../conversation/text/isTooMuchMarkdown';
import styles from './FormattedPreview.module.css';

const plugins = [remarkGfm];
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
export function FormattedPreview({ text, testId }: { text: string; testId?: string }) {
  return (
    <div className={`${prose.prose} ${styles.preview}`} dir="auto" data-testid={testId}>
      {isTooMuchMarkdown(text) ? (
        text
      ) : (
        <Markdown remarkPlugins={plugins} components={components} skipHtml>
          {text}
        </Markdown>
      )}
    </div>
  );
}
