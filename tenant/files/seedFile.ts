import type { FileSeed } from '../CompanySeed';
import type { Company } from '../company/Company';
import type { StoredFile } from '../company/records';
import { drawLandscape, LANDSCAPE } from '../pictures/drawLandscape';

function once<Value>(make: () => Value): () => Value {
  let made: { value: Value } | null = null;
  return () => {
    made ??= { value: make() };
    return made.value;
  };
}

export function seedFile(company: Company, seed: FileSeed): StoredFile {
  const common = { id: company.nextId(), name: seed.name, state: 'ready' } as const;
  const file: StoredFile =
    'picture' in seed
      ? { ...common, type: 'image/png', kind: 'image', ...LANDSCAPE, bytes: once(() => drawLandscape(seed.picture)) }
      : { ...common, type: 'text/plain', kind: 'file', bytes: once(() => Buffer.from(seed.text)) };
  company.files.set(file.id, file);
  return file;
}
