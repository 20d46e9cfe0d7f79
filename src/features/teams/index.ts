export { gameName, games, loadGames, tagsOf } from './games';
