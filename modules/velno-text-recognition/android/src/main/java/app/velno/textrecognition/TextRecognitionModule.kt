package app.velno.textrecognition

import android.net.Uri
import com.google.mlkit.vision.common.InputImage
import com.google.mlkit.vision.text.Text
import com.google.mlkit.vision.text.TextRecognition
import com.google.mlkit.vision.text.latin.TextRecognizerOptions
import expo.modules.kotlin.Promise
import expo.modules.kotlin.exception.Exceptions
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

/** Reads the text of photos on the phone itself. */
class TextRecognitionModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("VelnoTextRecognition")

    AsyncFunction("read") { imageUri: String, promise: Promise ->
      val context = appContext.reactContext ?: throw Exceptions.ReactContextLost()
      val image = InputImage.fromFilePath(context, Uri.parse(imageUri))
      val recognizer = TextRecognition.getClient(TextRecognizerOptions.DEFAULT_OPTIONS)
      recognizer.process(image)
        .addOnSuccessListener { text -> promise.resolve(piecesOf(text)) }
        .addOnFailureListener { error -> promise.reject(CODE, error.message, error) }
        .addOnCompleteListener { recognizer.close() }
    }
  }
}

private const val CODE = "ERR_TEXT_RECOGNITION"

/**
 * The lines of all blocks. A block is a paragraph to the recogniser, and means nothing on a
 * receipt.
 */
private fun piecesOf(text: Text): List<Map<String, Any>> =
  text.textBlocks.flatMap { it.lines }.map { line ->
    mapOf(
      "text" to line.text,
      "corners" to line.cornerPoints.orEmpty().map { mapOf("x" to it.x, "y" to it.y) },
    )
  }
