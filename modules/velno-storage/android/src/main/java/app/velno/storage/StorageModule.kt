package app.velno.storage

import android.content.Context
import android.net.Uri
import expo.modules.kotlin.exception.Exceptions
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition
import java.io.File
import java.io.FileInputStream
import java.io.RandomAccessFile
import java.nio.ByteBuffer

/** What large stores, backups and archives need done outside the interpreted script. */
class StorageModule : Module() {
  private val context: Context
    get() = appContext.reactContext ?: throw Exceptions.ReactContextLost()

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

    AsyncFunction("deflate") { bytes: ByteArray, format: String ->
      Compression.deflate(bytes, raw = format == "raw")
    }

    AsyncFunction("inflate") { bytes: ByteArray, format: String, limit: Int ->
      Compression.inflate(bytes, raw = format == "raw", limit)
    }

    AsyncFunction("crc32") { bytes: ByteArray ->
      Compression.crc32(bytes)
    }

    // Opened anew for each part: the system closes a file that only the script still knows.
    AsyncFunction("readPart") { uri: String, from: Double, length: Int ->
      val file = context.contentResolver.openFileDescriptor(Uri.parse(uri), "r")
      requireNotNull(file) { "No file at the URI" }.use {
        val channel = FileInputStream(it.fileDescriptor).channel
        channel.position(from.toLong())
        val rest = (channel.size() - from.toLong()).coerceIn(0, length.toLong())
        val part = ByteBuffer.allocate(rest.toInt())
        while (part.hasRemaining() && channel.read(part) >= 0) Unit
        part.array().copyOf(part.position())
      }
    }

    // Returns when the file's content has reached the storage itself, and no loss of power can
    // take it back.
    AsyncFunction("syncFile") { uri: String ->
      val path = requireNotNull(Uri.parse(uri).path) { "No path in the URI" }
      RandomAccessFile(File(path), "rw").use { it.fd.sync() }
    }

    // Not coroutines: Expo runs these one after another, and two first writes at once would each
    // make a key.
    AsyncFunction("getSecureItem") { name: String ->
      SecureItems(context).get(name)
    }

    AsyncFunction("setSecureItem") { name: String, value: String ->
      SecureItems(context).set(name, value)
    }
  }
}
