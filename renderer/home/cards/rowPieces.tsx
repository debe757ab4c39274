/** Opens the row's drawer. */
export function RowTitleButton(_props: { row: { title: string }; onDetails: () => void }) {
  return null;
}

export function SampleBadge(_props: { row: { sample_data: boolean } }) {
  return null;
}

export function ShowingCount(_props: { shown: number; total: number; onSeeAll: () => void }) {
  return null;
}
