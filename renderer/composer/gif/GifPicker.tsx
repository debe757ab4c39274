/*
 * Lets the user search for a GIF, pick one and send it from a preview. The parent controls through
 * props whether the popover is open and whether the grid or the preview shows, while
 * `useGifSearch` holds the term, the page and the results. A picked GIF goes to the parent through
 * `onSelect`, and `showPreview` then hides the grid without unmounting it. Closing by button and
 * sending both hand the focus back to the text.
 */
import { Button } from '@mantine/core';
import { ChevronLeft, ChevronRight, ImagePlay, Search, X } from 'lucide-react';
import { useEffect, useRef } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { Spinner } from '../../foundation/controls/Spinner';
import { returnFocusToText } from '../../foundation/inputGuard/intendedTextField';
import { translator } from '../../foundation/text/translator';
import { AnchoredPopover } from '../focus/AnchoredPopover';
import type { Gif } from './fetchGifs';
import styles from './GifPicker.module.css';
import { useGifSearch } from './useGifSearch';

interface GifPickerProps {
  isOpen: boolean;
  onToggle: () => void;
  /** True when the user has chosen a GIF, and can look at it before sending it. */
  showPreview: boolean;
  /**
   * Read only while `showPreview` is true.
   */
  previewUrl: string;
  /**
   * The title of the GIF arrives under the name `description`.
   */
  onSelect: (gif: Omit<Gif, 'title'> & { description: string }) => void;
  onBack: () => void;
  onSend: () => void;
  /** ID of the element that opens the picker. */
  target: string;
}

const SEARCH_LABEL = 'Search KLIPY';
/**
 * The numbers 0 to 8 are the React keys of nine empty tiles, which fill the grid while a page
 * loads.
 */
const placeholders = Array.from({ length: 9 }, (_, place) => place);

function CloseButton({ onClick }: { onClick: () => void }) {
  return (
    <button type="button" className={controls.iconButton} aria-label={translator.__('close_word')} onClick={onClick}>
      <Icon icon={X} />
    </button>
  );
}

/**
 * Keeps a failed search apart from one without results, because trying again is offered only after
 * a failure.
 */
function NoGifs({ hasFailed, onRetry }: { hasFailed: boolean; onRetry: () => void }) {
  return (
    <div className={styles.none}>
      {hasFailed ? (
        <ListPlaceholder state="failed" text={translator.__('gif_unavailable')} onRetry={onRetry} />
      ) : (
        <ListPlaceholder state="empty" icon={ImagePlay} text={translator.__('no_results_found')} />
      )}
    </div>
  );
}

interface GifGridProps {
  search: ReturnType<typeof useGifSearch>;
  isHidden: boolean;
  onPick: (gif: Gif) => void;
  onClose: () => void;
}

/**
 * While a page loads, the placeholders replace any GIFs that `search` still holds. Trying again
 * after a failure requests the current page, not the first one.
 */
function GifGrid({ search, isHidden, onPick, onClose }: GifGridProps) {
  const { isEnabled, term, setTerm, gifs, page, hasPrev, hasNext, hasFailed = false, isLoading, showPage } = search;
  const input = useRef<HTMLInputElement>(null);
  // Runs when the picker opens and again when the user goes back from the preview, because the
  // grid stays mounted and only `isHidden` changes. `preventScroll` keeps the browser from
  // scrolling to the field.
  useEffect(() => {
    if (isHidden) return;
    input.current?.focus({ preventScroll: true });
    // The field may still contain the last search. The next typed word must replace it.
    input.current?.select();
  }, [isHidden]);
  // `aria-disabled` only informs assistive technology and doesn't stop clicks, so the handler must
  // check `isThere` itself. Without that, a click on the first page would ask for the page before
  // it.
  const pageButton = (key: string, icon: typeof X, to: number, isThere: boolean) => (
    <button
      type="button"
      className={`${controls.iconButton} ${styles.pager}`}
      title={translator.__(key)}
      // The button isn't `disabled`, so that it keeps keyboard focus when the user reaches the last page.
      aria-disabled={!isThere}
      onClick={() => isThere && showPage(to)}
    >
      <Icon icon={icon} />
    </button>
  );
  return (
    <div hidden={isHidden} className={`react-tenor ${gifs.length > 0 ? 'react-tenor-active' : ''}`}>
      <div className={styles.head}>
        <Icon icon={Search} size={16} className={styles.glass} />
        <input
          ref={input}
          id="gif-search-input"
          type="search"
          dir="auto"
          autoComplete="off"
          placeholder={SEARCH_LABEL}
          aria-label={SEARCH_LABEL}
          disabled={!isEnabled}
          value={term}
          onChange={({ currentTarget }) => setTerm(currentTarget.value)}
        />
        {isEnabled && isLoading && <Spinner size={16} />}
        <CloseButton onClick={onClose} />
      </div>
      {isEnabled ? (
        <>
          <div className={styles.grid} aria-busy={isLoading}>
            {isLoading
              ? placeholders.map((place) => <span key={place} className={styles.tile} />)
              : gifs.map((gif) => (
                  <button
                    key={gif.id || gif.imageUrl}
                    type="button"
                    className={styles.tile}
                    aria-label={gif.title}
                    title={gif.title}
                    onClick={() => onPick(gif)}
                  >
                    <img src={gif.previewUrl} alt="" referrerPolicy="no-referrer" draggable={false} />
                  </button>
                ))}
            {!isLoading && gifs.length === 0 && <NoGifs hasFailed={hasFailed} onRetry={() => showPage(page)} />}
          </div>
          <div className={styles.pages}>
            {pageButton('previous_page', ChevronLeft, page - 1, hasPrev)}
            {pageButton('next_page', ChevronRight, page + 1, hasNext)}
          </div>
        </>
      ) : (
        <p id="gif-unavailable" className={styles.unavailable}>
          {translator.__('gif_unavailable')}
        </p>
      )}
    </div>
  );
}

/**
 * The send button takes the focus, so Enter sends the GIF. `onToggle` and `onSend` arrive wrapped
 * in `leaveBy`. `onBack` doesn't need that, because the popover stays open and the grid focuses
 * its search field again.
 */
function GifPreview({ previewUrl, onToggle, onBack, onSend }: Omit<GifPickerProps, 'isOpen' | 'onSelect'>) {
  return (
    <>
      <div className={styles.head}>
        <h2>{translator.__('gif_preview')}</h2>
        <CloseButton onClick={onToggle} />
      </div>
      <img className={styles.preview} src={previewUrl} alt="GIF" referrerPolicy="no-referrer" />
      <div className={`popover-gif-footer ${styles.foot}`}>
        <Button variant="default" onClick={onBack}>
          {translator.__('back_word')}
        </Button>
        <Button autoFocus data-testid="gif-send" onClick={onSend}>
          {translator.__('send_word')}
        </Button>
      </div>
    </>
  );
}

/**
 * Lets the user search for a GIF, and shows a preview of the chosen one before it is sent. When the picker is opened
 * again, it still shows the last search.
 */
export function GifPicker(props: GifPickerProps) {
  const { isOpen, onToggle, showPreview, onSelect, onSend, target } = props;
  // The hook runs even while the picker is closed, and must stay above the return. Its state
  // belongs to this component, so it outlives the popover and the grid, which unmount on closing.
  const search = useGifSearch(isOpen);
  if (!isOpen) return null;
  // The parent gets no `title`: it is taken out of the GIF and passed on as `description`, next to
  // the remaining fields.
  const pick = (gif: Gif) => {
    search.share(gif);
    const { title: description, ...picked } = gif;
    onSelect({ ...picked, description });
  };
  // The clicked button disappears. Enter would then not send a half-written message.
  const leaveBy = (act: () => void) => () => {
    // The element is looked up by its ID after the action, at the moment when it is needed.
    act();
    returnFocusToText(document.getElementById(target));
  };
  // In the preview, the wrapped `onToggle` and `onSend` must follow the spread `props`, because
  // later props win. Placed before it, they would be replaced by the plain ones, and the focus
  // would not return to the text.
  return (
    <AnchoredPopover
      target={target}
      isOpen
      onClose={onToggle}
      label={translator.__('send_a_GIF')}
      className={`tenor-pop ${styles.picker}`}
      testId="gif-picker"
    >
      <GifGrid search={search} isHidden={showPreview} onPick={pick} onClose={leaveBy(onToggle)} />
      {showPreview && <GifPreview {...props} onToggle={leaveBy(onToggle)} onSend={leaveBy(onSend)} />}
    </AnchoredPopover>
  );
}
