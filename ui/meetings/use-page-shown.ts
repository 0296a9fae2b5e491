import { useMatch } from 'react-router'

/** False while another page takes the place of the meetings page, which stays mounted. */
export const usePageShown = (): boolean => useMatch('/meetings') !== null
