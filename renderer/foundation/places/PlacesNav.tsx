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
  /** The navigation lies over what it stands beside, where the window is narrow. */
  isOverlay?: boolean;
  /** Stays while the places scroll. */
  footer?: ReactNode;
  children: ReactNode;
}

/** An app's own navigation, beside what it shows: `PlaceRow`s under `PlacesHeading`s. */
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
