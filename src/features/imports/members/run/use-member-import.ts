/** One import of members on its page: reads the file, keeps the rows under review, sends them and tells what came of each. */
import { useEffect, useMemo, useRef } from 'react';
import { createStore, type StoreApi, useStore } from 'zustand';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { blockWriteInPreview } from '@/common/preview/preview-writes';
import { useGymContext } from '@/common/session/use-gym-context';
import { withCloseWarning } from '@/common/ui/hooks/use-close-warning';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import { isToRetry, NO_PROGRESS } from '@/features/imports/batches/public/import-batches';
import { importOfPage } from '@/features/imports/batches/public/import-of-page';
import type { MemberImportRow, PlanDeMembresia } from '../checks/member-rows';
import {
  duplicateErrorsOf,
  filterRows,
  INITIAL_IMPORT_STATE,
  type MemberImportState,
  type MemberRowChanges,
  probeTextOf,
  type RowFilter,
  summaryOf,
  withChanges,
  withoutDuplicates,
  withoutRows,
  withProbe,
} from './import-state';
import { type ImportOptions, memberImportService, toProbeRow, useMemberImportLookup } from './member-import-service';
import { readRoster } from './read-roster';
import { sendRows } from './send-rows';

/**
 * Rows with a warning are sent as well. Only an error keeps a row out.
 */
const isImportable = ({ status }: MemberImportRow) => status !== 'error';

/**
 * The callback tells importOfPage whether the import in a store is still being sent.
 */
const useStoreOfPage = importOfPage<StoreApi<MemberImportState>>((store) => store.getState().progress.isImporting);

export type MemberImport = ReturnType<typeof useMemberImport>;

/**
 * The state lives in a store outside of React's own state. The rendered values come from useStore,
 * while the actions that must not act on an old render ask getState, which is current even between
 * two renders.
 */
export function useMemberImport() {
  const lookup = useMemberImportLookup();
  const { gymId, branchId, branchName } = useGymContext();
  const zone = useGymTimeZone();
  const store = useStoreOfPage(() => createStore(() => INITIAL_IMPORT_STATE));
  const { getState, setState } = store;
  const state = useStore(store);

  const change = (changes: Partial<MemberImportState>) => setState(changes);
  // setState merges only the top level, so a partial progress given to it directly would wipe the
  // other counters. Here the current progress is spread first.
  const changeProgress = (progress: Partial<MemberImportState['progress']>) =>
    setState((current) => ({ ...current, progress: { ...current.progress, ...progress } }));

  /** Rejects with a message for the user. */
  async function processFile(file: File) {
    // The roster is checked against the plans, so no file is read before they and the gym are
    // known.
    if (!lookup.data || !gymId) throw new Error('Datos de validación no disponibles');
    const onStatus = (currentStatus: string) => changeProgress({ currentStatus });
    try {
      const roster = await readRoster(file, lookup.data.memberships, zone, onStatus);
      // Reached only when the whole file was read. After a failure the rows of an earlier file are
      // still there.
      change({ ...roster, step: 'preview', isCorrected: false });
    } finally {
      // Clears the status after a failure too, or the page would go on showing a reading that has
      // ended.
      onStatus('');
    }
  }

  // Shared by the first sending and the repetition, which differ only in the rows they pass.
  async function run(rows: readonly MemberImportRow[], options: ImportOptions) {
    // Asks the store and not the rendered state: two presses before the next render would both see
    // isImporting as false there.
    if (rows.length === 0 || getState().progress.isImporting) return;
    // Not left to each batch: its rows would look as if they might have been imported.
    if (blockWriteInPreview('rest', 'POST /members/import-batch')) return;
    // Runs before the first await, so a second press already finds isImporting set. The options
    // are kept for reintentarPendientes, and the counters start again from NO_PROGRESS.
    change({
      step: 'importing',
      ultimasOpciones: options,
      progress: {
        ...NO_PROGRESS,
        isImporting: true,
        totalRows: rows.length,
        currentStatus: 'Iniciando importación...',
      },
    });
    const sending = sendRows(rows, options, {
      onBatch: (first, last) =>
        changeProgress({ currentRow: first, currentStatus: `Importando registros ${first} - ${last}...` }),
      // Called with the results by row id. They are merged into the rows as they are now, and rows
      // without a result stay untouched.
      onResults: (results) =>
        setState((current) => {
          // Rows that are still to be retried count as failures and the others as successes. A
          // lost batch of 10 adds 0 and 10, an imported one 10 and 0.
          const pending = [...results.values()].filter(isToRetry).length;
          const { progress } = current;
          return {
            ...current,
            rows: current.rows.map((row) => (results.has(row.id) ? { ...row, ...results.get(row.id) } : row)),
            progress: {
              ...progress,
              successCount: progress.successCount + results.size - pending,
              failureCount: progress.failureCount + pending,
            },
          };
        }),
    });
    await withCloseWarning(sending);
    // The summary is made from the store's rows after the sending has ended, so it covers rows of
    // earlier runs too: 15 imported at first and 10 on the repetition give 25.
    setState((current) => ({
      ...current,
      step: 'complete',
      summary: summaryOf(current.rows),
      progress: { ...current.progress, isImporting: false, currentStatus: 'Importación completada' },
    }));
  }

  useProbesOfEditedRows(state, lookup.data?.memberships, setState);

  const { rows, filter, searchQuery } = state;
  const filteredRows = useMemo(() => filterRows(rows, filter, searchQuery), [rows, filter, searchQuery]);
  // Everything here follows from the rows alone, so typing in the search box doesn't count them
  // again.
  const derived = useMemo(() => {
    const importableRows = rows.filter(isImportable);
    const count = (status: MemberImportRow['status']) => rows.filter((row) => row.status === status).length;
    return {
      importableRows,
      pendientes: rows.filter(isToRetry),
      comprobando: rows.some((row) => row.comprobando),
      statistics: {
        total: rows.length,
        valid: count('valid'),
        warning: count('warning'),
        error: count('error'),
        importable: importableRows.length,
      },
    };
  }, [rows]);

  // Empty lists stand in until the lookup has loaded, so the page needs no check of its own.
  const { memberships = [], sucursales = [] } = lookup.data ?? {};
  return {
    step: state.step,
    rows,
    removedDuplicates: state.removedDuplicates,
    hasCorrections: state.step === 'preview' && state.isCorrected,
    progress: state.progress,
    summary: state.summary,
    filter,
    searchQuery,
    avisosDelArchivo: state.avisosDelArchivo,
    avisoSondeo: state.avisoSondeo,
    filteredRows,
    ...derived,
    /** Null when the user works in no branch of their own. */
    sucursalDeLaSesion: branchId
      ? { id: branchId, name: branchName ?? sucursales.find(({ id }) => id === branchId)?.name ?? '' }
      : null,
    memberships,
    sucursales,
    isLoadingLookup: lookup.isLoading,
    lookupError: lookup.error,
    retryLookup: lookup.refetch,

    processFile,
    updateRow(id: string, changes: MemberRowChanges) {
      // An edited row is checked against the plans again. Without them the edit is ignored.
      const plans = lookup.data?.memberships;
      if (plans) setState((current) => withChanges(current, id, changes, plans));
    },
    removeRow: (id: string) => setState((current) => withoutRows(current, (row) => row.id === id)),
    /** Returns the rows that it took out. */
    removeDuplicates(): readonly MemberImportRow[] {
      // These are the rows of this render, so two calls before the next one collect the same
      // duplicates.
      const duplicates = rows.filter((row) => duplicateErrorsOf(row).length > 0);
      setState((current) => withoutDuplicates(current, duplicates));
      return duplicates;
    },
    setFilter: (next: RowFilter) => change({ filter: next }),
    setSearchQuery: (text: string) => change({ searchQuery: text }),
    // Takes the rows from the store when the button is pressed, so an edit made since the last
    // render is sent too.
    startImport: (options: ImportOptions) => run(getState().rows.filter(isImportable), options),
    /** Safe after a lost answer: the server recognises the rows that it imported. */
    async reintentarPendientes() {
      const { rows: current, ultimasOpciones } = getState();
      // There are no options before the first run, and then there is nothing to repeat. Afterwards
      // the open rows go out with the same options as before.
      if (ultimasOpciones) await run(current.filter(isToRetry), ultimasOpciones);
    },
    resetImport: () => setState(INITIAL_IMPORT_STATE),
    // Empties what came from the file. The filter, the search text and the last options stay,
    // unlike in resetImport.
    goBackToUpload: () =>
      change({
        step: 'upload',
        rows: [],
        removedDuplicates: [],
        summary: null,
        avisosDelArchivo: [],
        avisoSondeo: null,
      }),
  };
}

/** Asks the server again about each row whose person was edited. */
function useProbesOfEditedRows(
  { rows }: MemberImportState,
  plans: readonly PlanDeMembresia[] | undefined,
  setState: (update: (current: MemberImportState) => MemberImportState) => void,
) {
  // Row id and text of each question under way. A ref, because changing it must not cause a
  // render.
  const inFlight = useRef(new Set<string>());
  const latestPlans = useLatestRef(plans);

  // Runs after every change of the rows, also one that has nothing to do with a probe, so it must
  // recognise the questions it has already sent.
  useEffect(() => {
    if (!plans) return;
    for (const row of rows) {
      if (!row.comprobando) continue;
      const sent = probeTextOf(row);
      // The text belongs to the key: a row edited twice gets a second question at once, while an
      // unchanged one isn't asked about again.
      const key = `${row.id}|${sent}`;
      if (inFlight.current.has(key)) continue;
      inFlight.current.add(key);
      void memberImportService.preview([toProbeRow(row)]).then((answer) => {
        // Removed whatever the answer was, so the same text can be asked about again after a later
        // edit.
        inFlight.current.delete(key);
        // A failed request and an empty answer both give "desconocida", so the row doesn't wait
        // for ever.
        const classification = (answer.success && answer.data[0]) || { estado: 'desconocida' };
        // The text that was sent goes along, so that an answer about an older text can be told
        // from the current one. The plans may have been loaded again meanwhile, hence the latest
        // ones.
        setState((current) => withProbe(current, row.id, sent, classification, latestPlans.current ?? plans));
      });
    }
  }, [rows, plans, setState, latestPlans]);
}
