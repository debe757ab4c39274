import { useLayoutEffect } from 'react';
import { useDispatch } from 'react-redux';
import type { AppDispatch } from '../foundation/store/store';
import { navigationSliceActions as actions } from './navigationSlice';

/** Tells the store whether the window is too narrow for a conversation with a panel beside it. */
export function useNarrowWindow(): void {
  const dispatch = useDispatch<AppDispatch>();
  useLayoutEffect(() => {
    const narrow = matchMedia('(max-width: 960px)');
    const tell = () => dispatch(actions.setNarrow(narrow.matches));
    tell();
    narrow.addEventListener('change', tell);
    return () => narrow.removeEventListener('change', tell);
  }, [dispatch]);
}
