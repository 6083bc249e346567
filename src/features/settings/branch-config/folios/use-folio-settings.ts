/** The two prefixes of a branch as they are typed, each with the number that it would give next. */
import { useState } from 'react';
import type { Action } from '@/common/async/use-action';
import { useTodayDateString } from '@/common/clock/use-today';
import { toast } from '@/common/ui/feedback/toast';
import { useDebouncedValue } from '@/common/ui/hooks/use-debounced-value';
import { useMemberFolioConfigQuery, useMemberFolioPreview, useUpdateMemberFolioPrefixMutation } from './member-folios';
import {
  useNextSalesFolioPreviewQuery,
  useSalesFolioConfigQuery,
  useUpdateSalesFolioPrefixMutation,
} from './sales-folios';

const PREVIEW_DELAY_MS = 350;

const NOT_READ = 'No se pudo leer el prefijo guardado. Pulsa «Actualizar» o escribe el que quieres.';

/** The field starts from the first stored prefix that arrives; later ones never replace what it shows. */
function usePrefixField(stored: { prefix: string | null } | undefined, update: Action<string, unknown>) {
  const saved = stored?.prefix ?? '';
  const [first, setFirst] = useState<string | null>(null);
  const [typed, setTyped] = useState<string | null>(null);
  if (stored && first === null) setFirst(saved);
  const initial = first ?? saved;
  const text = typed ?? initial;
  return {
    text,
    /** The text once the typing pauses. */
    settledText: useDebouncedValue(typed, PREVIEW_DELAY_MS) ?? initial,
    isUnsaved: text.trim() !== saved,
    /** Another desk's new prefix doesn't make it the user's own. */
    isEdited: typed !== null && text.trim() !== saved,
    isSaving: update.isPending,
    change: (next: string) => setTyped(next.toUpperCase()),
    // The field is also empty when the prefix couldn't be read; saving that would erase it.
    save: () => (stored === undefined && typed === null ? void toast.error(NOT_READ) : update.mutate(text.trim())),
  };
}

export type PrefixField = ReturnType<typeof usePrefixField>;

export function useFolioSettings(branchId: string, gymId: string) {
  const year = Number(useTodayDateString().slice(0, 4));
  const memberConfig = useMemberFolioConfigQuery(branchId, year);
  const memberPrefix = usePrefixField(memberConfig.data, useUpdateMemberFolioPrefixMutation(branchId, year));
  const salesConfig = useSalesFolioConfigQuery(branchId);
  const salesPrefix = usePrefixField(salesConfig.data, useUpdateSalesFolioPrefixMutation(branchId));
  const memberPreview = useMemberFolioPreview(gymId, memberPrefix.text, year);
  const salesPreview = useNextSalesFolioPreviewQuery(branchId, salesPrefix.settledText, !salesConfig.isLoading);
  return {
    year,
    memberPrefix,
    memberPreview,
    salesPrefix,
    salesPreview,
    isEdited: memberPrefix.isEdited || salesPrefix.isEdited,
    isLoading: memberConfig.isLoading || salesConfig.isLoading,
    refetch: () =>
      Promise.all([memberConfig.refetch(), memberPreview.refetch(), salesConfig.refetch(), salesPreview.refetch()]),
  };
}

export type FolioSettings = ReturnType<typeof useFolioSettings>;
