/** The game that most people play. Its ranks count for who fits whom, and screenshots can prove them. */
export const RANKED_GAME = 'mobile_legends';
