/*
 * Builds the area under the player from the recording's fields and the caption state that
 * RecordingStage also receives. A choice in the menu goes to `captions.choose`, and the stage then
 * switches the text tracks according to `captions.chosen`. Each part is left out when it has no
 * data.
 */
import { Button, NativeSelect } from '@mantine/core';
import { ExternalLink } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import { openInBrowser } from '../../foundation/utils/openInBrowser';
import type { Recording } from '../service/recorderRecords';
import type { useCaptions } from './useCaptions';
import styles from './viewer.module.css';

interface ViewerDetailsProps {
  recording: Recording;
  /** Null while the recording can't be played. */
  captions: ReturnType<typeof useCaptions> | null;
}

/** Shown below the player: the captions, the call to action and the description. */
export function ViewerDetails({ recording, captions }: ViewerDetailsProps) {
  const { cta_label: label, cta_url: address, description, status } = recording;
  // Empty when there are no captions or the recording can't be played, which hides the whole menu,
  // including its entry for turning captions off.
  const options = captions?.languages.map(({ language, label: name }) => ({ value: language, label: name })) ?? [];
  const follow = () => {
    // Opens only addresses that begin with http: or https:, in any letter case. For another
    // scheme, such as mailto:, a click does nothing.
    if (/^https?:/i.test(address ?? '')) void openInBrowser(address as string);
  };
  return (
    <>
      <div className={styles.tools}>
        {captions && options.length > 0 && (
          <NativeSelect
            size="xs"
            classNames={{ root: styles.captions }}
            styles={{ label: { marginBottom: 0 } }}
            label={translator.__('recorder_captions')}
            data={[{ value: '', label: translator.__('recorder_captions_off') }, ...options]}
            value={captions.chosen}
            onChange={({ currentTarget }) => void captions.choose(currentTarget.value)}
          />
        )}
        {label && address && status === 'ready' && (
          <Button rightSection={<Icon icon={ExternalLink} size={16} />} onClick={follow}>
            {label}
          </Button>
        )}
      </div>
      {description && (
        <section className={styles.description}>
          <h3>{translator.__('recorder_description')}</h3>
          <p dir="auto">{description}</p>
        </section>
      )}
    </>
  );
}
