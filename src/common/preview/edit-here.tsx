/**
 * "Editar aquí", the edit mode of the role preview, as screens see it. The role editor supplies the grants and the
 * control while the mode is on, so that no screen depends on the editor's code.
 */
import { createElement, type ComponentType, type ReactNode } from 'react';
import { create } from 'zustand';
import { accessIndex } from '../access/access-tree';
import type { AccessGrants } from '../access/effective-access';
import { grantsReachNode } from '../access/session-access';

interface EditHere {
  /** Of the role being edited. */
  grants: AccessGrants;
  /** Decides what the role gets of one node. */
  Control: ComponentType<{ k: string }>;
}

const useEditHere = create<EditHere | null>(() => null);

/** Null ends the mode. Only the role editor calls it. */
export const setEditHere = (mode: EditHere | null) => useEditHere.setState(mode, true);

export const useEditHereActive = (): boolean => useEditHere((mode) => mode !== null);

/** The grants of the role being edited; null outside edit mode. */
export const useEditHereGrants = (): AccessGrants | null => useEditHere((mode) => mode?.grants ?? null);

/** True in edit mode, for a node that the edited role does not reach. */
export const useIsWithheld = (k: string | null | undefined): boolean =>
  useEditHere((mode) => mode !== null && Boolean(k) && !grantsReachNode(mode.grants, k!));

/** The control for one access key; nothing outside edit mode. */
export function EditHereToggle({ k }: { k: string | null | undefined }) {
  const Control = useEditHere((mode) => mode?.Control);
  return Control && k && accessIndex.nodes.has(k) ? createElement(Control, { k }) : null;
}

/** Frames a gated element; place it only in edit mode. It hides itself around a child that draws nothing, as a dialog. */
export function EditHereWrapper({ k, children }: { k: string; children: ReactNode }) {
  const isWithheld = useIsWithheld(k);
  const isAction = accessIndex.nodes.get(k)?.kind === 'action';
  return (
    <span
      data-access-edit={k}
      className={`rounded-control border border-dashed p-0.5 has-[>:first-child:empty]:hidden ${
        isWithheld ? 'border-secondary' : 'border-success'
      } ${isAction ? 'inline-flex flex-wrap items-center gap-1' : 'relative grid'}`}
    >
      <span className={`grid flex-1 ${isAction ? '' : 'min-w-0'} ${isWithheld ? 'opacity-50' : ''}`}>{children}</span>
      <span className={isAction ? 'flex' : 'absolute -top-2.5 right-2 flex'}>
        <EditHereToggle k={k} />
      </span>
    </span>
  );
}
