import { useMutation, useQueryClient } from '@tanstack/react-query';
import { changeCompanyParticulars } from '@zarvo/native-contract/books/company/company';
import type { CompanyParticular } from '@zarvo/native-contract/books/company/company-particulars';
import { useEffect } from 'react';
import { Button } from '~/kit/fields/button';
import { focusedElement } from '~/kit/keyboard/focus-context';
import { focusMainStart } from '~/kit/keyboard/screen-start';
import { ErrorLine } from '~/kit/screen/error-line';
import { booksChange } from '~/runtime/books/call-books';
import { companyInfoQuery } from '~/runtime/company/company-info';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';

interface KeepForCompanyProps {
  particulars: Partial<Record<CompanyParticular, string>>;
  /** Something was typed that the company's particulars don't have yet. */
  isNew: boolean;
  onKept: () => void;
}

/** The button by which what was typed for one paper becomes the company's own. */
export function KeepForCompany({ particulars, isNew, onKept }: KeepForCompanyProps) {
  const readOnly = isReadOnlyRuntime(useRuntime());
  const queries = useQueryClient();
  const keep = useMutation({
    ...booksChange(changeCompanyParticulars),
    onSuccess: async () => {
      await queries.invalidateQueries({ queryKey: companyInfoQuery.queryKey });
      onKept();
    },
  });
  const isKept = keep.isSuccess && !isNew;
  useEffect(() => {
    // The button has gone once its work is done, and the focus with it.
    if (isKept && !focusedElement()) focusMainStart();
  }, [isKept]);
  return (
    <>
      {isNew && !readOnly && (
        <Button size="small" disabled={keep.isPending} onClick={() => keep.mutate({ body: particulars })}>
          Keep for the company
        </Button>
      )}
      {isKept && <output>Company particulars saved.</output>}
      <ErrorLine error={keep.error} />
    </>
  );
}
