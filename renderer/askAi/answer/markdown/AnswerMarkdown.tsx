import { createContext, type MouseEvent, memo, type ReactNode, useContext, useMemo, useRef } from 'react';
import Markdown, { type Components, type Options } from 'react-markdown';
import prose from '../../../conversation/body/markdown/prose.module.css';
import { tidyMarkdown } from '../../../conversation/body/markdown/tidyMarkdown';
import { isTooMuchMarkdown } from '../../../conversation/text/isTooMuchMarkdown';
import { gfm } from '../../../foundation/messageText/gfm';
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
import { imagesToLinks } from './imagesToLinks';
import { splitBlocks } from './splitBlocks';
import type { TreeNode } from './tree';
import { useMarkdownWorker } from './useMarkdownWorker';

interface AnswerMarkdownProps {
  text: string;
  /** If undefined, source numbers such as [2] are not clickable. */
  sources?: readonly AskAiSource[];
  onCitation: (index: number, element: HTMLElement) => void;
  onOpenLink?: (href: string) => void;
}

type Actions = Pick<AnswerMarkdownProps, 'sources' | 'onCitation' | 'onOpenLink'>;

/**
 * Contains the callbacks for the links and buttons of an answer. The object stays the same when a callback changes, so
 * that the answer isn't rendered again.
 */
const ActionsContext = createContext<{ current: Actions }>({ current: { onCitation: () => {} } });

function AnswerLink({ href, children }: { href?: string; children?: ReactNode }) {
  const actions = useContext(ActionsContext);
  // The Markdown library removes unsafe addresses, and a link such as "#intro" has no target here. Both are shown as
  // plain text.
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

/**
 * Length of the longest text that can be parsed without a noticeable delay. `MOST_GROWING_CHARS` is smaller, because
 * the text of a growing answer is parsed again after each word.
 */
const MOST_CHARS = 15_000;
const MOST_GROWING_CHARS = 4000;

/**
 * Returns as much of the text as can be parsed without a noticeable delay. Empty when the text contains too much
 * Markdown.
 */
function quickPart(text: string): string {
  const part = text.length > MOST_CHARS ? text.slice(0, text.lastIndexOf('\n', MOST_CHARS) + 1) : text;
  return isTooMuchMarkdown(part) ? '' : part;
}

type AnswerPartProps = Pick<AnswerMarkdownProps, 'text' | 'sources'>;

/**
 * Displays a part of an answer. Uses `tree` if a worker has already parsed this part. Otherwise, parses `text` here.
 */
const DrawnPart = memo(({ text, tree, sources: all }: AnswerPartProps & { tree: TreeNode | null }) => {
  const { query, scope } = useFind();
  const sources = /\[\d/.test(text) ? all : undefined;
  const unread = tree ? '' : text;
  return useMemo(() => {
    const transforms: Options['rehypePlugins'] = [imagesToLinks, [citationMarkers, sources], [findMarks, query, scope]];
    const reading = tree ? () => () => tree : gfm;
    return (
      <Markdown remarkPlugins={[reading]} rehypePlugins={transforms} components={components}>
        {unread}
      </Markdown>
    );
  }, [unread, tree, sources, query, scope]);
});

const AnswerPart = memo(({ text, sources }: AnswerPartProps) => {
  const last = useRef(text);
  if (text.length <= MOST_GROWING_CHARS || !text.startsWith(last.current)) last.current = text;
  const known = last.current;
  const quick = useMemo(() => quickPart(known), [known]);
  const read = useMarkdownWorker(quick === text ? null : text);
  const tree = read?.tree ?? null;
  const drawn = tree && read ? read.text : quick;
  return (
    <>
      {drawn && <DrawnPart text={drawn} tree={tree} sources={sources} />}
      {drawn !== text && (
        // The rest of the text is hidden while it is being parsed, but it must be in the page so that it can be copied.
        <p className={styles.typed} hidden={read?.tree !== null}>
          <FindHighlightedText text={text.slice(drawn.length)} />
        </p>
      )}
    </>
  );
});

/** Displays the Markdown text of an answer. While the text grows, only its last part is parsed and rendered again. */
export function AnswerMarkdown({ text, sources, onCitation, onOpenLink }: AnswerMarkdownProps) {
  const actions = useRef<Actions>({ onCitation });
  actions.current = { sources, onCitation, onOpenLink };
  return (
    <ActionsContext value={actions}>
      <div className={prose.prose} dir="auto">
        {splitBlocks(tidyMarkdown(text)).map((block, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: text is only added at the end
          <AnswerPart key={place} text={block} sources={sources} />
        ))}
      </div>
    </ActionsContext>
  );
}
