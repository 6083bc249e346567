/** The text of the notice and the template that it came from. What the user chose always comes before a default. */
import { useState } from 'react';
import type { NoticeText } from '../sending/use-notice-sender';
import type { AnnouncementTemplate } from '../templates/announcement-template';
import { resolveRoleAlias } from '../templates/role-catalog';
import { ANY_FILTER_VALUE, countTemplatesByRole, filterTemplates, NO_FILTERS } from '../templates/template-filters';
import { useAnnouncementRoleCatalog, useAnnouncementTemplates } from '../templates/use-announcement-templates';
import { guessRoleFromSignals } from './recipient';
import { useDecidedOnce } from './use-decided-once';
import { useRecipientSignals } from './use-recipient-reads';

interface Draft extends NoticeText {
  templateId: string | null;
}

const EMPTY: Draft = { templateId: null, title: '', body: '' };

const draftOf = ({ id, title, body }: AnnouncementTemplate): Draft => ({ templateId: id, title, body });

export type TemplateChoice = ReturnType<typeof useTemplateChoice>;

/**
 * Keeps only what the user wrote or picked, and derives the rest in each render from the
 * templates, the roles and the recipient's signals.
 */
export function useTemplateChoice(userId: string, initialTemplateId: string | null | undefined) {
  const { templates, isLoading } = useAnnouncementTemplates();
  const { labelByKey, aliases, isLoading: areRolesLoading } = useAnnouncementRoleCatalog();
  const { signals } = useRecipientSignals(userId);
  const facets = countTemplatesByRole(templates, labelByKey, aliases);
  // Undefined until the user edits or picks something; an empty draft is a different state, since
  // it hides the initial template.
  const [written, setWritten] = useState<Draft>();
  const [chosenRole, setChosenRole] = useState<string>();

  // Not before the gym's rows are read: one of them may replace the factory text.
  const initial = useDecidedOnce(isLoading ? undefined : templates.find(({ id }) => id === initialTemplateId));
  const draft = written ?? (initial ? draftOf(initial) : EMPTY);

  // Undefined means "not known yet" and lets `useDecidedOnce` go on waiting, whereas
  // `ANY_FILTER_VALUE` is a final answer.
  function roleOfRecipient() {
    // A notice opened with a template starts unfiltered. Until the templates are read `initial` is
    // undefined, and the next line waits for them.
    if (initial) return ANY_FILTER_VALUE;
    if (!signals || isLoading || areRolesLoading) return undefined;
    const guess = guessRoleFromSignals(signals);
    const key = guess && resolveRoleAlias(guess, aliases);
    // A guess that has no facet in the list falls back to all roles.
    return facets.find((facet) => facet.key === key)?.key ?? ANY_FILTER_VALUE;
  }
  // Decided once, so that a later sync doesn't move the filter under the user. If the signals
  // can't be read it stays undefined, and the next line shows all roles.
  const defaultRole = useDecidedOnce(roleOfRecipient());
  const roleKey = chosenRole ?? defaultRole ?? ANY_FILTER_VALUE;

  const listed = isLoading ? [] : filterTemplates(templates, { ...NO_FILTERS, roleKey, aliases });
  // Looked up among all templates, not the listed ones. When the role filter leaves the chosen
  // template out, it is put first in `entries`, so the select can still show its title.
  const chosen = templates.find(({ id }) => id === draft.templateId);
  return {
    draft,
    // Keeps `templateId`: after picking 't1' and changing the title, the draft still belongs to
    // 't1' and has its body.
    edit: (changes: Partial<NoticeText>) => setWritten({ ...draft, ...changes }),
    entries: chosen && !listed.includes(chosen) ? [chosen, ...listed] : listed,
    // Picking replaces title and body together, including text typed before. An id that isn't in
    // the list changes nothing.
    choose(templateId: string) {
      const template = templates.find(({ id }) => id === templateId);
      if (template) setWritten(draftOf(template));
    },
    facets,
    roleKey,
    setRoleKey: setChosenRole,
  };
}
