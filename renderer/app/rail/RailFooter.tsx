import { Gauge } from 'lucide-react';
import { useDispatch } from 'react-redux';
import { Icon } from '../../foundation/controls/Icon';
import type { AppDispatch } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { isQaBuild } from '../../foundation/utils/buildSwitches';
import { toggleQaSimulatorModal } from '../../modals/qaSimulatorModal';
import styles from './AppRail.module.css';

/** What belongs to the application rather than to one of its apps. */
export function RailFooter() {
  const dispatch = useDispatch<AppDispatch>();
  if (!isQaBuild()) return null;
  return (
    <button type="button" className={styles.button} onClick={() => dispatch(toggleQaSimulatorModal(true))}>
      <Icon icon={Gauge} size={20} />
      <span className={styles.label}>{translator.__('qa_simulator')}</span>
    </button>
  );
}
