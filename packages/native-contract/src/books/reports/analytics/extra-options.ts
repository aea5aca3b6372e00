import { endpoint } from '../../../endpoint';

/** What analyses offer as choices. */
export const getExtraOptions = endpoint('GET', '/api/zarvo/analytical-reports/extra-options').answers<{
  data: {
    /** The names of the companies whose items the shop keeps, in the order of names. */
    manufacturers: string[];
  };
}>();
