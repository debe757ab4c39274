/*
 * Renders a text as Markdown without raw HTML, after `tidyMarkdown` has prepared it, and sends
 * clicks on links to the browser.
 */
import Markdown, { type Components } from 'react-markdown';
import prose from '../../conversation/body/markdown/prose.module.css';
import { tidyMarkdown } from '../../conversation/body/markdown/tidyMarkdown';
import { gfm } from '../../foundation/messageText/gfm';
import { LinkText } from '../../foundation/messageText/LinkText';
import { openInBrowser } from '../../foundation/utils/openInBrowser';

const plugins = [gfm];
const components: Components = {
  // `Markdown` has already removed unsafe URLs.
  a: ({ href, children }) =>
    href ? (
      <a
        href={href}
        onClick={(event) => {
          // Without this, the click would replace the app's own page.
          event.preventDefault();
          if (/^(?:https?|mailto):/i.test(href)) void openInBrowser(href);
        }}
      >
        <LinkText address={href}>{children}</LinkText>
      </a>
    ) : (
      children
    ),
};

/** Renders Markdown that the AI has written. */
export const NoteMarkdown = ({ text }: { text: string }) => (
  <div className={prose.prose} dir="auto">
    <Markdown remarkPlugins={plugins} components={components} skipHtml>
      {tidyMarkdown(text)}
    </Markdown>
  </div>
);
