import { Search } from 'lucide-react';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { translator } from '../../foundation/text/translator';

/** With `showAskHint`, the text also suggests asking Ask AI. */
export const SearchNoMatches = ({ showAskHint = false }: { showAskHint?: boolean }) => (
  <ListPlaceholder
    state="empty"
    icon={Search}
    text={[translator.__('search_no_matches'), showAskHint && translator.__('search_no_matches_ask_hint')]
      .filter(Boolean)
      .join(' ')}
  />
);
