import { Search } from 'lucide-react';
import { ListFace } from '../../foundation/controls/ListFace';
import { translator } from '../../foundation/text/translator';

/** The hint to ask Ask AI the same will stand here. */
export const SearchNoMatches = () => <ListFace state="empty" icon={Search} text={translator.__('search_no_matches')} />;
