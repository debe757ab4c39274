import type { ReactNode, Ref } from 'react';
import controls from '../controls/controls.module.css';
import { NavigationToggle } from './NavigationToggle';
import styles from './places.module.css';

interface PlacesNavProps {
  ref?: Ref<HTMLElement>;
  label: string;
  icon: ReactNode;
  title: string;
  hideLabel: string;
  onHide: () => void;
  /** True in a narrow window, where the navigation covers the content. */
  isOverlay?: boolean;
  /** Stays visible while the entries scroll. */
  footer?: ReactNode;
  children: ReactNode;
}

/** The navigation of a feature such as Drive, beside its content. It contains `PlaceRow`s below `PlacesHeading`s. */
export function PlacesNav(props: PlacesNavProps) {
  const { ref, label, icon, title, hideLabel, onHide, isOverlay = false, footer, children } = props;
  return (
    <nav ref={ref} className={styles.nav} data-overlay={isOverlay || undefined} aria-label={label}>
      <header className={styles.header}>
        {icon}
        <h2 title={title}>{title}</h2>
        <NavigationToggle isShown label={hideLabel} onToggle={onHide} />
      </header>
      <div className={styles.places}>{children}</div>
      {footer && <footer className={styles.footer}>{footer}</footer>}
    </nav>
  );
}

export const PlacesHeading = ({ text }: { text: string }) => (
  <h3 className={`${controls.panelHeading} ${styles.heading}`}>{text}</h3>
);
