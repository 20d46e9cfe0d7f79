export { games, loadGames, tagsOf } from './games';
