import { getOsType, getVersionOS } from '#device/identity.ts';
import { ios10notice } from '../flags.ts';
import { sql, type Query } from '../sql.ts';

export default async function (): Promise<Query[]> {
  if (getOsType() === 'IOS' && getVersionOS().major <= 10) ios10notice.value = true;
  return [sql`ALTER TABLE pratiche_t ADD COLUMN info_impianto TEXT`];
}
