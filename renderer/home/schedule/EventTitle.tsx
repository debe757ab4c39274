import styles from './schedule.module.css';

interface EventTitleProps {
  title: string;
  link: string | null | undefined;
  onOpen: (link: string) => void;
}

/** The title of an event. Clickable if there is a link. */
export function EventTitle({ title, link, onOpen }: EventTitleProps) {
  if (!link) {
    return (
      <span className={styles.title} data-row-title tabIndex={-1}>
        {title}
      </span>
    );
  }
  return (
    <button type="button" className={styles.title} data-row-title onClick={() => onOpen(link)}>
      {title}
    </button>
  );
}
