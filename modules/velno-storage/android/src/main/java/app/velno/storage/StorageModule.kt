package app.velno.storage

import android.net.Uri
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition
import java.io.File
import java.io.RandomAccessFile

/** What saving and loading a large store needs done outside the interpreted script. */
class StorageModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("VelnoStorage")

    AsyncFunction("toHexadecimal") { bytes: ByteArray ->
      Hexadecimal.encode(bytes)
    }

    AsyncFunction("fromHexadecimal") { digits: ByteArray ->
      Hexadecimal.decode(digits)
    }

    AsyncFunction("textFromUtf8") { bytes: ByteArray ->
      String(bytes, Charsets.UTF_8)
    }

    // Returns when the file's content has reached the storage itself, and no loss of power can
    // take it back.
    AsyncFunction("syncFile") { uri: String ->
      val path = requireNotNull(Uri.parse(uri).path) { "No path in the URI" }
      RandomAccessFile(File(path), "rw").use { it.fd.sync() }
    }
  }
}
