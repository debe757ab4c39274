/*
 * Renders markdown with the GitHub extensions, leaves out raw HTML and draws links with
 * `MarkdownLink`. All props except the text go to `mentionLinkify`, which as a rehype plugin works
 * on the HTML tree after the markdown has been parsed.
 */
import Markdown, { type Components, type Options } from 'react-markdown';
import remarkGfm from 'remark-gfm';
import styles from '../markdown/prose.module.css';
import { MarkdownLink } from './ExcerptLink';
import type { MarkdownMessageBodyProps } from './MarkdownMessageBody';
import { mentionLinkify } from './mentionLinkify';

const remarkPlugins: Options['remarkPlugins'] = [remarkGfm];
const components: Components = { a: MarkdownLink };

/** A body drawn by the markdown library. */
export function RenderedMarkdown({ text, ...options }: MarkdownMessageBodyProps) {
  const Box = options.inline ? 'span' : 'div';
  // With `dir="auto"`, the browser takes the direction from the text itself. An inline body gets
  // no prose styles.
  return (
    <Box dir="auto" className={options.inline ? undefined : `md-prose text-wrap text-break ${styles.prose}`}>
      <Markdown
        remarkPlugins={remarkPlugins}
        rehypePlugins={[[mentionLinkify, options]]}
        components={components}
        skipHtml
      >
        {text}
      </Markdown>
    </Box>
  );
}
