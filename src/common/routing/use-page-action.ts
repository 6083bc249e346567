/** The button of a notice that leads to a page: to the first of its pages that the user may open, or none at all. */
import { useOpensPage } from './page-access';
import { useAppNavigate } from './use-app-navigate';

export function usePageAction() {
  const navigate = useAppNavigate();
  const opens = useOpensPage();
  return (label: string, ...pages: [string, ...string[]]) => {
    const page = pages.find(opens);
    return page === undefined ? undefined : { label, onClick: () => navigate(page) };
  };
}
