import styles from './report-table.module.css';

/** The class of a line that stands out among the others as a group does. */
export const standoutRow = styles.group;
