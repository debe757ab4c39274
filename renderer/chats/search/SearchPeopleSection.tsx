import { useState } from 'react';
import { type ShownPerson, UserRow } from '../../people/rows/UserRow';
import { SearchSectionLabel, SearchShowMoreButton } from './SearchSectionLabel';
import styles from './searchResults.module.css';

interface SearchPeopleSectionProps {
  people: readonly ShownPerson[];
  /** Number of people who are shown until the user clicks "Show more". */
  cap?: number;
  onOpen: (userId: number) => void;
}

/** The people that a search has found, except for those whose direct chat is already shown. */
export function SearchPeopleSection({ people, cap = 3, onOpen }: SearchPeopleSectionProps) {
  const [isWhole, setWhole] = useState(false);
  if (people.length === 0) return null;
  return (
    <section>
      <SearchSectionLabel label="search_section_people" />
      <ul className={styles.list}>
        {(isWhole ? people : people.slice(0, cap)).map((person) => (
          <li key={person.id}>
            <button type="button" className={styles.row} data-search-row="" onClick={() => onOpen(Number(person.id))}>
              <UserRow user={person} previewText={person.lookaheadValue} hidePresence />
            </button>
          </li>
        ))}
      </ul>
      {!isWhole && people.length > cap && <SearchShowMoreButton onClick={() => setWhole(true)} />}
    </section>
  );
}
