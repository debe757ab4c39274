import { createContext, type MouseEvent, memo, type ReactNode, useContext, useMemo, useRef } from 'react';
import Markdown, { type Components, type Options } from 'react-markdown';
import prose from '../../../conversation/body/markdown/prose.module.css';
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
import { picturesToLinks } from './picturesToLinks';
import { splitBlocks } from './splitBlocks';
import type { TreeNode } from './tree';
import { useReadAside } from './useReadAside';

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

/** Reading so much takes a moment that nobody notices: once, and with every word that a growing text gains. */
const MOST_CHARS = 15_000;
const MOST_GROWING_CHARS = 4000;

/** The whole text, or what of it can be read without a wait. */
function quickPart(text: string): string {
  const part = text.length > MOST_CHARS ? text.slice(0, text.lastIndexOf('\n', MOST_CHARS) + 1) : text;
  return isTooMuchMarkdown(part) ? '' : part;
}

type AnswerPartProps = Pick<AnswerMarkdownProps, 'text' | 'sources'>;

/** A text that was read already comes with its `tree`. */
const DrawnPart = memo(({ text, tree, sources: all }: AnswerPartProps & { tree: TreeNode | null }) => {
  const { query, scope } = useFind();
  const sources = /\[\d/.test(text) ? all : undefined;
  const unread = tree ? '' : text;
  return useMemo(() => {
    const transforms: Options['rehypePlugins'] = [
      picturesToLinks,
      [citationMarkers, sources],
      [findMarks, query, scope],
    ];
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
  const read = useReadAside(quick === text ? null : text);
  const tree = read?.tree ?? null;
  const drawn = tree && read ? read.text : quick;
  return (
    <>
      {drawn && <DrawnPart text={drawn} tree={tree} sources={sources} />}
      {drawn !== text && (
        // What is still being read can wait, but whoever copies the answer has it.
        <p className={styles.typed} hidden={read?.tree !== null}>
          <FindHighlightedText text={text.slice(drawn.length)} />
        </p>
      )}
    </>
  );
});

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
