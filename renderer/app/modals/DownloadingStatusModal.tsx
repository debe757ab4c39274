/*
 * Draws the download state from the store and offers one action, cancelling. The icon, texts and
 * percentage all come from one store object, so this component keeps no progress of its own.
 */
import { Button, Progress } from '@mantine/core';
import { useDispatch, useSelector } from 'react-redux';
import { clamp } from '../../../common/clamp';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import { Dialog } from '../../foundation/dialogs/Dialog';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { cancelDownload } from '../../modals/downloadingStatusModal';
import styles from './DownloadingStatusModal.module.css';

/** Shows the progress of a download that the host makes for the app itself, for example of an update. */
export const DownloadingStatusModal = withErrorHandler(function DownloadingStatus() {
  useReturnFocus();
  const dispatch = useDispatch<AppDispatch>();
  const { icon, heading, bodyText, downloadingPercent } = useSelector(
    ({ modals }: RootState) => modals.downloadingStatusModal,
  );
  // The value is rounded and then limited to the range of the bar: 99.6 becomes 100, 104 becomes
  // 100 and -3 becomes 0. The bar and the label use the same number, so they can't disagree.
  const percent = clamp(Math.round(downloadingPercent), 0, 100);
  const close = () => dispatch(cancelDownload());
  // Closing this dialog cancels the download. That is why a click beside it does nothing and it
  // has no close button in its header: a stray click could otherwise end the download.
  return (
    <Dialog opened onClose={close} title={heading} closeOnClickOutside={false} withCloseButton={false}>
      <div className={styles.body}>
        {icon && <img src={icon} alt="" />}
        <p>{bodyText}</p>
        <Progress value={percent} animated aria-label={heading} />
        <span className={styles.percent}>{percent}%</span>
        <Button variant="default" onClick={close}>
          {translator.__('cancel_word')}
        </Button>
      </div>
    </Dialog>
  );
});
