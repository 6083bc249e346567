/** Fills a gym with what a newer server would send: codes that this version doesn't know. */
import { serverColumns, serviceTables } from '../service/core/tables';
import type { RunningService } from '../service/start';

/** Columns of codes that declare no list. */
const CODE_NAME = /(^|_)(category|channel|class|kind|method|priority|reason|scope|severity|source|status|type)$/;

/** Their codes are rights, without which nobody would see a screen. */
const RIGHTS = ['PERMISSIONS', 'role_permissions'];

export function sendUnknownCodes({ store }: RunningService): void {
  for (const definition of serviceTables) {
    const { name: table } = definition;
    if (RIGHTS.includes(table)) continue;
    for (const [column, { kind, format, values, references }] of serverColumns(definition)) {
      if (!values && !(kind === 'text' && !format && !references && CODE_NAME.test(column))) continue;
      // Many screens list only rows of some states: half of them keep theirs. So do rows that must differ in it.
      const some = column.endsWith('status') ? 'AND rowid % 2 = 0' : '';
      store.run(`UPDATE OR IGNORE "${table}" SET "${column}" = 'NEWER_CODE' WHERE "${column}" IS NOT NULL ${some}`);
    }
  }
}
