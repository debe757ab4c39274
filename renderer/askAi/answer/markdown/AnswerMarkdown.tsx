import { createContext, type MouseEvent, memo, type ReactNode, useContext, useMemo, useRef } from 'react';
import Markdown, { type Components, type Options } from 'react-markdown';
import remarkGfm from 'remark-gfm';
import prose from '../../../conversation/body/markdown/prose.module.css';
import { isTooMuchMarkdown } from '../../../conversation/text/isTooMuchMarkdown';
import { LinkText } from '../../../foundation/messageText/LinkText';
import { translator } from '../../../foundation/text/translator';
import type { AskAiSource } from '../../records/askAiRecords';
import { safeAnswerLink } from '../../records/safeAnswerLink';
import styles from './AnswerMarkdown.module.css';
import { AskAiFindContext, useFind } from './AskAiFindContext';
import { citationMarkers } from './citationMarkers';
import { FindHighlightedText } from './FindHighlightedText';
import { FindMark } from './FindMark';
import { findMarks } from './findMarks';
import { picturesToLinks } from './picturesToLinks';
import { splitBlocks } from './splitBlocks';
import { splitTable } from './splitTable';

interface AnswerMarkdownProps {
  text: string;
  /** Without them the markers in the text stay text. */
  sources?: readonly AskAiSource[];
  onCitation: (index: number, element: HTMLElement) => void;
  onOpenLink?: (href: string) => void;
}

type Actions = Pick<AnswerMarkdownProps, 'sources' | 'onCitation' | 'onOpenLink'>;

/** The answer's actions, in an object that stays the same, so that drawn parts aren't drawn again for them. */
const ActionsContext = createContext<{ current: Actions }>({ current: { onCitation: () => {} } });

function AnswerLink({ href, children }: { href?: string; children?: ReactNode }) {
  const actions = useContext(ActionsContext);
  // An address that wasn't safe has been taken away, and one within the text leads nowhere here.
  if (!href || href.startsWith('#')) return children;
  const open = (event: MouseEvent) => {
    const link = safeAnswerLink(href);
    if (!link || !actions.current.onOpenLink) return;
    event.preventDefault();
    actions.current.onOpenLink(link);
  };
  return (
    <a href={href} target="_blank" rel="noopener noreferrer" onClick={open}>
      <LinkText address={href}>{children}</LinkText>
    </a>
  );
}

function CitationButton({ index, children }: { index: number; children?: ReactNode }) {
  const actions = useContext(ActionsContext);
  const source = actions.current.sources?.[index];
  if (!source) return children;
  return (
    <button
      type="button"
      className={styles.citation}
      title={source.title}
      aria-label={translator.__('ask_ai_show_source').replace('{title}', () => source.title)}
      onClick={(event) => actions.current.onCitation(index, event.currentTarget)}
    >
      {children}
    </button>
  );
}

function FoundText({ id, children }: { id: string; children?: ReactNode }) {
  const { activeId } = useContext(AskAiFindContext);
  return (
    <FindMark id={id} isActive={id === activeId}>
      {children}
    </FindMark>
  );
}

type Marked = { [mark: `data-${string}`]: string | undefined; children?: ReactNode };

const components: Components = {
  a: AnswerLink,
  button: (props) => <CitationButton index={Number((props as Marked)['data-source'])}>{props.children}</CitationButton>,
  mark: (props) => <FoundText id={(props as Marked)['data-askai-find-id'] ?? ''}>{props.children}</FoundText>,
};

/** Rows for a table that stands already. */
const firstRows: Components = { ...components, table: ({ children }) => children };
const moreRows: Components = { ...firstRows, thead: () => null };

const remarkPlugins = [remarkGfm];

interface AnswerBlockProps {
  text: string;
  sources: readonly AskAiSource[] | undefined;
  drawnWith?: Components;
}

const AnswerBlock = memo(({ text, sources: all, drawnWith = components }: AnswerBlockProps) => {
  const { query, scope } = useFind();
  const sources = /\[\d/.test(text) ? all : undefined;
  return useMemo(() => {
    if (isTooMuchMarkdown(text)) {
      return (
        <p className={styles.typed}>
          <FindHighlightedText text={text} />
        </p>
      );
    }
    const transforms: Options['rehypePlugins'] = [
      picturesToLinks,
      [citationMarkers, sources],
      [findMarks, query, scope],
    ];
    return (
      <Markdown remarkPlugins={remarkPlugins} rehypePlugins={transforms} components={drawnWith}>
        {text}
      </Markdown>
    );
  }, [text, sources, query, scope, drawnWith]);
});

function AnswerPart({ text, sources }: Pick<AnswerBlockProps, 'text' | 'sources'>) {
  const table = useMemo(() => splitTable(text), [text]);
  if (!table) return <AnswerBlock text={text} sources={sources} />;
  const { before, portions, after } = table;
  return (
    <>
      {before && <AnswerBlock text={before} sources={sources} />}
      <table>
        {portions.map((portion, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a table only grows at its end
          <AnswerBlock key={place} text={portion} sources={sources} drawnWith={place === 0 ? firstRows : moreRows} />
        ))}
      </table>
      {after && <AnswerPart text={after} sources={sources} />}
    </>
  );
}

/** The text of an answer. While it grows, only its last part is read and drawn anew. */
export function AnswerMarkdown({ text, sources, onCitation, onOpenLink }: AnswerMarkdownProps) {
  const actions = useRef<Actions>({ onCitation });
  actions.current = { sources, onCitation, onOpenLink };
  return (
    <ActionsContext value={actions}>
      <div className={prose.prose} dir="auto">
        {splitBlocks(text).map((block, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a text only grows at its end
          <AnswerPart key={place} text={block} sources={sources} />
        ))}
      </div>
    </ActionsContext>
  );
}
