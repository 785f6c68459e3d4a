// Serves a built web app: node scripts/serve.mjs FOLDER PORT
import { createReadStream, existsSync, statSync } from 'node:fs';
import { createServer } from 'node:http';
import { basename, extname, join, normalize, resolve } from 'node:path';

const TYPES = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.css': 'text/css',
  '.png': 'image/png',
  '.ico': 'image/x-icon',
  '.ttf': 'font/ttf',
  '.map': 'application/json',
};

const [folder, port] = process.argv.slice(2);
const root = resolve(folder);
if (!existsSync(join(root, 'index.html'))) {
  console.error(
    `Nothing is built in ${folder}: node scripts/build.mjs ${basename(folder)} builds it.`,
  );
  process.exit(1);
}

function pathOf(request) {
  try {
    return decodeURIComponent(new URL(request.url, 'http://localhost').pathname);
  } catch {
    // An address that no file has. The app still says what it makes of it.
    return '/';
  }
}

createServer((request, response) => {
  const wanted = join(root, normalize(pathOf(request)));
  const found = wanted.startsWith(root) && existsSync(wanted) && statSync(wanted).isFile();
  // Every other path is a route of the app, which reads it itself.
  const file = found ? wanted : join(root, 'index.html');
  response.writeHead(200, { 'content-type': TYPES[extname(file)] ?? 'application/octet-stream' });
  createReadStream(file).pipe(response);
}).listen(Number(port), '127.0.0.1');
