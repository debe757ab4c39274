import type { ReactNode } from 'react';
import { countLabel } from '../../chats/wording/countLabel';
import styles from './ImageGrid.module.css';
import type { ImageGridLayout } from './imageGridLayout';

interface ImageGridProps {
  layout: ImageGridLayout;
  renderTile: (place: number) => ReactNode;
  width?: number;
}

/** Shows several images of a message as a grid. If there are too many, the last tile shows how many more there are. */
export function ImageGrid({ layout: { shape, shown, extra }, renderTile, width = 460 }: ImageGridProps) {
  return (
    <div className={`${styles.grid} ${styles[shape]}`} data-tiles={shown.length} style={{ width }}>
      {shown.map((place) => (
        <div key={place} className={styles.tile}>
          {renderTile(place)}
          {extra > 0 && place === shown.at(-1) && (
            <div className={styles.more}>
              <span aria-hidden="true">+{extra}</span>
              <span className={styles.spoken}>{countLabel(extra, 'image_grid_more_one', 'image_grid_more')}</span>
            </div>
          )}
        </div>
      ))}
    </div>
  );
}
